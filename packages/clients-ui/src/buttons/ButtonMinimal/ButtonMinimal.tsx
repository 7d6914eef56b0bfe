import './ButtonMinimal.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';

export type ButtonMinimalProps = {
  children?: ReactNode;
  active?: boolean;
  onClick?: MouseEventHandler<HTMLButtonElement>;
};

const block = createBlock('button-minimal');
const getModifiers = resolveGetBemMods<ButtonMinimalProps>({ settings: ['active'] });

/** A button that looks like a link. */
export function ButtonMinimal({ children, active, onClick }: ButtonMinimalProps) {
  return (
    <button type="button" className={block(getModifiers({ active }))} onClick={onClick}>
      {children}
    </button>
  );
}
