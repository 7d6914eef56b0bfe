import './FormFieldRow.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type FormFieldRowProps = {
  children?: ReactNode;
  title?: string;
  displayBlock?: boolean;
  wrap?: boolean;
  /** The label comes first; "reversed" puts it behind its control. */
  type?: 'normal' | 'reversed';
  size?: 'normal' | 'compact';
};

const block = createBlock('form-field');
const getModifiers = resolveGetBemMods<FormFieldRowProps>({
  settings: ['displayBlock', 'wrap'],
  values: ['type', 'size'],
});

/** A label and its control in one row. */
export function FormFieldRow({
  children,
  title = '',
  displayBlock = false,
  wrap = false,
  type = 'normal',
  size = 'normal',
}: FormFieldRowProps) {
  return (
    <div className={block(getModifiers({ displayBlock, wrap, type, size }))} title={title}>
      {children}
    </div>
  );
}
