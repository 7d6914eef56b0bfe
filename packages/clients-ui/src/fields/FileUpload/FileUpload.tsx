import './FileUpload.css';

import { noop, resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';
import { type DropzoneOptions, useDropzone } from 'react-dropzone';

import { Button } from '../../buttons/Button/Button';
import { createBlock } from '../../className';
import { Icon } from '../../icons/Icon/Icon';
import { Caption } from '../../text/Caption/Caption';

export type FileUploadProps = Pick<DropzoneOptions, 'accept' | 'multiple' | 'onDrop' | 'onDropRejected'> & {
  browseFilesActionText?: string;
  allowedExtensionsText?: ReactNode;
};

const block = createBlock('file-upload');
const getModifiers = resolveGetBemMods<{ active: boolean }>({ settings: ['active'] });

/** Takes files that are dropped on it, or chosen in a dialog. */
export function FileUpload({
  accept,
  multiple = true,
  onDrop,
  onDropRejected = noop,
  browseFilesActionText,
  allowedExtensionsText,
}: FileUploadProps) {
  const { getRootProps, getInputProps, isDragActive } = useDropzone({
    accept,
    // Told of `multiple`, it would refuse all of several files instead of all but the first.
    onDrop: (files, ...rest) => onDrop?.(multiple ? files : files.slice(0, 1), ...rest),
    onDropRejected,
    useFsAccessApi: false,
    // The button is there for it.
    noKeyboard: true,
  });
  return (
    <div {...getRootProps()} className={block(getModifiers({ active: isDragActive }))}>
      <input {...getInputProps({ multiple })} aria-label={browseFilesActionText} />
      <div className={block.element('content')}>
        <div className={block.element('icon')}>
          <Icon icon="cloud_upload" size="big" />
        </div>
        <div className={block.element('action')}>
          <Button>{browseFilesActionText}</Button>
          <Caption>{allowedExtensionsText}</Caption>
        </div>
      </div>
    </div>
  );
}
