import './Media.css';

import { createDocumentElement } from '@pelora/utils';
import type { Ref } from 'react';

import { createBlock } from '../../className';

const block = createBlock('media');

/** An empty box for a player that brings a video element of its own. */
export function MediaPlayerHost({ ref }: { ref?: Ref<HTMLDivElement> }) {
  return <div ref={ref} className={block.element('player-host')} />;
}

/** A box for such a player while no screen shows it. Append it to the body. */
export function createBackgroundPlayerHost(): HTMLDivElement {
  return createDocumentElement('div', {
    class: block.element('player-host', { background: true }),
    'aria-hidden': 'true',
    inert: '',
  });
}
