import './ArrowIndicator.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { CSSProperties } from 'react';

import { createBlock } from '../../className';

export type ArrowIndicatorProps = {
  direction?: 'up' | 'right' | 'down' | 'left';
  /** In pixels. */
  size?: number;
};

const block = createBlock('arrow');
const getModifiers = resolveGetBemMods<ArrowIndicatorProps>({ values: ['direction'] });

/** The tip of a bubble, pointing at what the bubble speaks of. */
export function ArrowIndicator({ direction, size }: ArrowIndicatorProps) {
  const style = size === undefined ? undefined : ({ '--arrow-size': `${size}px` } as CSSProperties);
  return <span className={block(getModifiers({ direction }))} style={style} aria-hidden="true" />;
}
