/*
 * Renders a native button with a plain text, in one of two variants.
 */
import './ButtonCompact.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, Ref } from 'react';

import { createBlock } from '../../className';

export type ButtonCompactProps = {
  label?: string;
  variant?: 'primary' | 'secondary';
  ref?: Ref<HTMLButtonElement>;
  testid?: string;
  onClick?: MouseEventHandler<HTMLButtonElement>;
};

const block = createBlock('button-compact');
const getModifiers = resolveGetBemMods<ButtonCompactProps>({ values: ['variant'] });

/**
 * The label is also the title, so the browser shows it in full on hover. The ref reaches the
 * button element itself, for an owner that has to focus or measure it.
 */
export function ButtonCompact({ label, variant, ref, testid, onClick }: ButtonCompactProps) {
  return (
    <button
      type="button"
      className={block(getModifiers({ variant }))}
      title={label}
      ref={ref}
      data-testid={testid}
      onClick={onClick}
    >
      {label}
    </button>
  );
}
