/*
 * Lays out media, title and subtitle in plain elements, with nothing to press.
 */
import './BlockInfoCall.css';

import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type BlockInfoCallProps = { media?: ReactNode; title?: ReactNode; subtitle?: ReactNode };

const block = createBlock('block-info-call');

/** Who calls. */
export function BlockInfoCall({ media, title, subtitle }: BlockInfoCallProps) {
  // The elements are rendered even when a prop is missing, so the structure stays the same
  // whatever is passed.
  return (
    <div className={block()}>
      <div className={block.element('media')}>{media}</div>
      <div className={block.element('content')}>
        <div className={block.element('title')}>{title}</div>
        <div className={block.element('subtitle')}>{subtitle}</div>
      </div>
    </div>
  );
}
