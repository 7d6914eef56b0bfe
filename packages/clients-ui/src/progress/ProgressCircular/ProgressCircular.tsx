/*
 * Renders the ring as two nested divs, whose look and motion come from the stylesheet, together
 * with a wrapper that belongs to the same block. Neither component renders the other: a caller
 * puts the ring and what it surrounds into the wrapper.
 */
import './ProgressCircular.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type ProgressCircularProps = { active?: boolean; alignment?: 'center' };

const block = createBlock('progress-circular');
const getModifiers = resolveGetBemMods<ProgressCircularProps>({ settings: ['active'], values: ['alignment'] });

/** A thin ring that turns around a button. For a spinner of its own take `CircularProgress`. */
export function ProgressCircular({ active = false, alignment }: ProgressCircularProps) {
  return (
    <div className={block(getModifiers({ active, alignment }))}>
      <div className={block.element('inner')} />
    </div>
  );
}

/**
 * Takes no modifiers; whether the ring shows is up to the `active` of the ring itself.
 */
export function ProgressCircularWrapper({ children }: { children?: ReactNode }) {
  return <div className={block.element('wrapper')}>{children}</div>;
}
