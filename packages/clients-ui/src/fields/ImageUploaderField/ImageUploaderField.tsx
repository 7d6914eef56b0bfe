/*
 * Shows an image with one action on it, which depends on `isUploaded`: either a file chooser or a
 * button that removes the image. It keeps no state and uploads nothing itself. Chosen files go out
 * by `onLoad`, removal is asked for by `onReset`, and the owner answers with new props.
 */
import './ImageUploaderField.css';

import { resolveGetBemMods } from '@pelora/utils';

import { Fab } from '../../buttons/Fab/Fab';
import { Image } from '../../cards/Image/Image';
import { createBlock } from '../../className';
import { FormFieldRow } from '../../controls/FormFieldRow/FormFieldRow';
import { CircularProgress, CircularProgressWrapper } from '../../progress/CircularProgress/CircularProgress';
import { Caption } from '../../text/Caption/Caption';
import { FloatingLabel } from '../Field/FloatingLabel';
import { FileInput, type FileInputProps } from '../FileInput/FileInput';

export type ImageUploaderFieldProps = Pick<FileInputProps, 'accept'> & {
  /** The address of the image that is shown. */
  preview?: string;
  label?: string;
  /**
   * The title of both the file input and the button drawn under it.
   */
  labelChange?: string;
  labelReset?: string;
  /** Which files are allowed, or what went wrong. */
  description?: string;
  /** The image is the user's own: it can be removed, and then another one chosen. */
  isUploaded?: boolean;
  /**
   * Has an effect only together with `isUploaded`, as the progress circle is drawn in that branch
   * alone.
   */
  isLoading?: boolean;
  /**
   * Marks the description as failed and keeps it in view for an uploaded image, where it is
   * otherwise left out.
   */
  isFailed?: boolean;
  /** Takes the width of its place. */
  fit?: boolean;
  /**
   * Gets the files that were chosen, straight from `FileInput`. It does not tell that the image
   * has loaded.
   */
  onLoad?: (files: File[]) => void;
  onReset?: () => void;
};

const block = createBlock('image-uploader-field');
const getModifiers = resolveGetBemMods<ImageUploaderFieldProps>({ settings: ['fit'] });

/**
 * For example, `isUploaded` alone gives the image and the remove button without a description;
 * adding `isFailed` brings the description back; with neither, the chooser and the description are
 * shown.
 */
export function ImageUploaderField({
  preview,
  label,
  labelChange,
  labelReset,
  description,
  accept,
  isUploaded = false,
  isLoading = false,
  isFailed = false,
  fit = false,
  onLoad,
  onReset,
}: ImageUploaderFieldProps) {
  // Made once for both branches, so the image looks the same before and after an upload.
  const image = <Image src={preview} size="responsive" />;
  return (
    <div className={block(getModifiers({ fit }))}>
      <FormFieldRow displayBlock>
        {label && <FloatingLabel floatAbove>{label}</FloatingLabel>}
        <div className={block.element('content')}>
          {isUploaded ? (
            <CircularProgressWrapper>
              {image}
              <CircularProgress backdrop alignment="center" active={isLoading} />
              <div className={block.element('action')}>
                <Fab smallest color="light-gray" icon="close" title={labelReset} onClick={() => onReset?.()} />
              </div>
            </CircularProgressWrapper>
          ) : (
            <>
              <FileInput accept={accept} title={labelChange} onChange={onLoad}>
                {/* Only looks like a button: the file input over it is the one. */}
                <div className={block.element('action')} inert>
                  <Fab smallest color="light-gray" icon="publish" title={labelChange} />
                </div>
              </FileInput>
              {image}
            </>
          )}
        </div>
        {(!isUploaded || isFailed) && (
          <div className={block.element('description', { failed: isFailed })}>
            <Caption nowrap={false}>{description}</Caption>
          </div>
        )}
      </FormFieldRow>
    </div>
  );
}
