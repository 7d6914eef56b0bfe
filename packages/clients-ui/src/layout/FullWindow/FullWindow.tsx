/*
 * Draws one div over the window or over its container. Position and level are set as modifiers,
 * not as inline styles.
 */
import './FullWindow.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode, Ref } from 'react';

import { createBlock } from '../../className';

export type FullWindowProps = {
  children?: ReactNode;
  /** "absolute" covers only what it stands in. */
  position?: 'fixed' | 'absolute';
  /**
   * Defaults to 1. An explicit 0 is kept, because a default value applies only to undefined.
   */
  zIndex?: 0 | 1 | 2;
  ref?: Ref<HTMLDivElement>;
};

const block = createBlock('full-window');
const getModifiers = resolveGetBemMods<FullWindowProps>({ values: ['position', 'zIndex'] });

/** Covers the whole window. */
export function FullWindow({ children, position = 'fixed', zIndex = 1, ref }: FullWindowProps) {
  return (
    <div ref={ref} className={block(getModifiers({ position, zIndex }))}>
      {children}
    </div>
  );
}
