/*
 * Draws a box with a header slot above its children.
 */
import './FrameContainer.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type FrameContainerProps = { children?: ReactNode; header?: ReactNode; variant?: 'squareBottom' };

const block = createBlock('frame-container');
const getModifiers = resolveGetBemMods<FrameContainerProps>({ values: ['variant'] });

/**
 * The header slot is drawn even without a header, and the children follow it directly inside the
 * block.
 */
export function FrameContainer({ children, header, variant }: FrameContainerProps) {
  return (
    <div className={block(getModifiers({ variant }))}>
      <div className={block.element('header')}>{header}</div>
      {children}
    </div>
  );
}
