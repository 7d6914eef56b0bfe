import './FileInput.css';

import { noop, resolveGetBemMods } from '@pelora/utils';
import type { ChangeEvent, ReactNode } from 'react';

import { createBlock } from '../../className';

export type FileInputProps = {
  /** What it looks like. A click anywhere on it opens the choice. */
  children?: ReactNode;
  /** Types and extensions, separated by commas. */
  accept?: string;
  title?: string;
  multiple?: boolean;
  disabled?: boolean;
  onChange?: (files: File[]) => void;
};

const block = createBlock('file');
const getModifiers = resolveGetBemMods<FileInputProps>({ settings: ['disabled'] });

/** Makes a file chooser of its content. */
export function FileInput({ children, accept, title, multiple, disabled, onChange = noop }: FileInputProps) {
  const onFiles = ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
    const files = [...(currentTarget.files ?? [])];
    // So that the same file can be chosen again. It empties the input's own list.
    currentTarget.value = '';
    onChange(files);
  };
  return (
    <div className={block(getModifiers({ disabled }))} aria-disabled={disabled}>
      {children}
      <input
        type="file"
        className={block.element('input')}
        accept={accept}
        multiple={multiple}
        title={title}
        disabled={disabled}
        onChange={onFiles}
      />
    </div>
  );
}
