import './FloatingLabel.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type FloatingLabelProps = {
  children?: ReactNode;
  /** Of the input that it names. */
  id?: string;
  floatAbove?: boolean;
};

const block = createBlock('floating-label');
const getModifiers = resolveGetBemMods<FloatingLabelProps>({ settings: ['floatAbove'] });

/**
 * Lies where the text of an empty field would be, and makes room above for it. The field sets how far it rises in
 * `--ui-comp-floating-label-rise`.
 */
export function FloatingLabel({ children, id = '', floatAbove = false }: FloatingLabelProps) {
  return (
    <label className={block(getModifiers({ floatAbove }))} htmlFor={id}>
      {children}
    </label>
  );
}
