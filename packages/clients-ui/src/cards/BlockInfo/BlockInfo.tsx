/*
 * Renders a button with optional media beside a title and a subtitle. The handler goes to the
 * button as it is, so unlike in Card a click also bubbles to the elements around.
 */
import './BlockInfo.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { MouseEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';

export type BlockInfoProps = {
  media?: ReactNode;
  title?: ReactNode;
  subtitle?: ReactNode;
  tooltipTitle?: string;
  disabled?: boolean;
  /** When false it only informs, and the keyboard passes over it. */
  interactive?: boolean;
  onClick?: MouseEventHandler<HTMLButtonElement>;
};

const block = createBlock('block-info');
const getModifiers = resolveGetBemMods<BlockInfoProps>({ settings: ['interactive'] });

export function BlockInfo({
  media,
  title,
  subtitle,
  tooltipTitle,
  disabled = false,
  interactive = true,
  onClick,
}: BlockInfoProps) {
  // A block that isn't interactive is still a button and keeps onClick; it loses the modifier and
  // gets tabIndex -1, which takes it out of the tab order. What stops clicks is disabled. Media
  // without content is left out, while title and subtitle keep their elements.
  return (
    <button
      type="button"
      className={block(getModifiers({ interactive }))}
      title={tooltipTitle}
      disabled={disabled}
      tabIndex={interactive ? undefined : -1}
      onClick={onClick}
    >
      {hasContent(media) && <span className={block.element('media')}>{media}</span>}
      <span className={block.element('content')}>
        <span className={block.element('title')}>{title}</span>
        <span className={block.element('subtitle')}>{subtitle}</span>
      </span>
    </button>
  );
}
