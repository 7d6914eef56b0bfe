/*
 * Draws a button with a picture, a title and a subtitle. It keeps no state of its own: the caller
 * says through `active` which stream is chosen, and learns of a click through `onClick`. The
 * wrappers inside are spans, since a button may hold phrasing content only.
 */
import './StreamPreview.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, ReactNode } from 'react';

import { Image } from '../../cards/Image/Image';
import { createBlock } from '../../className';

export type StreamPreviewProps = {
  /** A picture of the stream. */
  src?: string;
  title?: ReactNode;
  subtitle?: ReactNode;
  /**
   * Sets both the modifier class and `aria-pressed`, so that sight and screen reader agree.
   */
  active?: boolean;
  dataId?: string;
  onClick?: MouseEventHandler<HTMLButtonElement>;
};

const block = createBlock('stream-preview');
const getModifiers = resolveGetBemMods<StreamPreviewProps>({ settings: ['active'] });

/** One stream of a list to choose from. */
export function StreamPreview({ src, title, subtitle, active = false, dataId, onClick }: StreamPreviewProps) {
  return (
    <button
      type="button"
      className={block(getModifiers({ active }))}
      data-id={dataId}
      aria-pressed={active}
      onClick={onClick}
    >
      <span className={block.element('image')}>
        <Image src={src} rounded size="fit" />
      </span>
      <span className={block.element('content')}>
        <span className={block.element('title')}>{title}</span>
        <span className={block.element('subtitle')}>{subtitle}</span>
      </span>
    </button>
  );
}
