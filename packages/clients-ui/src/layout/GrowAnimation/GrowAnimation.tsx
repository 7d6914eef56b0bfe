/*
 * Wraps its children in a div and turns `isShown` into a modifier. The children stay mounted
 * either way, so they keep their own state when it changes.
 */
import './GrowAnimation.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type GrowAnimationProps = { children?: ReactNode; isShown?: boolean };

const block = createBlock('grow-animation');
const getModifiers = resolveGetBemMods<GrowAnimationProps>({ settings: ['isShown'] });

/** For a small mark that appears in its place. */
export function GrowAnimation({ children, isShown }: GrowAnimationProps) {
  return <div className={block(getModifiers({ isShown }))}>{children}</div>;
}
