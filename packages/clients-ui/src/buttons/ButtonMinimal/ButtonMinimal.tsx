/*
 * Renders a native button with nothing but its children and an optional active look. Clicks go to
 * the owner unchanged, and the focus stays where the browser puts it, unlike in `ButtonInfo`,
 * which can give it up.
 */
import './ButtonMinimal.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';

export type ButtonMinimalProps = {
  children?: ReactNode;
  active?: boolean;
  testid?: string;
  onClick?: MouseEventHandler<HTMLButtonElement>;
};

const block = createBlock('button-minimal');
const getModifiers = resolveGetBemMods<ButtonMinimalProps>({ settings: ['active'] });

/** A button that looks like a link. */
export function ButtonMinimal({ children, active, testid, onClick }: ButtonMinimalProps) {
  return (
    <button type="button" className={block(getModifiers({ active }))} data-testid={testid} onClick={onClick}>
      {children}
    </button>
  );
}
