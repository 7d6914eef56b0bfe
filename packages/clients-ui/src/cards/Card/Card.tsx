/*
 * Renders a tile whose main part is one button, with the extra actions in a sibling element after
 * it. The outer element carries the look and data-id, the button carries the click.
 * resolveOwnClick keeps that click from the elements around the card and, unlike the blurring
 * wrapper, leaves the focus on the button.
 */
import './Card.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { Tooltip } from '../../buttons/Tooltip/Tooltip';
import { createBlock } from '../../className';
import { type ClickHandler, resolveOwnClick } from '../../clicks';
import { hasContent } from '../../content';

export type CardProps = {
  media?: ReactNode;
  title?: ReactNode;
  /**
   * Drawn inside the card's button, so its Tooltip gets no onClose: a close button there would be
   * a button within a button.
   */
  tooltip?: ReactNode;
  infoIcon?: ReactNode;
  /**
   * Takes any string, which is handed to getModifiers as a value and so has to suit a class name.
   */
  status?: string;
  children?: ReactNode;
  /** Stand beside the card's own button, and work while that is disabled. */
  actions?: ReactNode;
  dataId?: string;
  onClick?: ClickHandler;
  type?: 'regular';
  sizeTitle?: 'regular';
  variant?: 'gradient' | 'flat';
  disabled?: boolean;
  response?: boolean;
  active?: boolean;
};

const block = createBlock('card');
const getModifiers = resolveGetBemMods<CardProps>({
  settings: ['disabled', 'response', 'active'],
  values: ['status', 'sizeTitle', 'type', 'variant'],
});

/** A tile with a title and one thing to do. */
export function Card({
  media,
  title,
  tooltip,
  infoIcon,
  status,
  children,
  actions,
  dataId,
  onClick,
  type = 'regular',
  sizeTitle = 'regular',
  variant = 'gradient',
  disabled = false,
  response = false,
  active = false,
}: CardProps) {
  // HTML allows no button inside a button, so actions have to stay outside the primary one. Their
  // element is rendered even when there are none.
  return (
    <div
      className={block(getModifiers({ disabled, response, active, status, sizeTitle, type, variant }))}
      data-id={dataId}
    >
      <button
        type="button"
        className={block.element('primary-action')}
        disabled={disabled}
        onClick={resolveOwnClick(onClick)}
      >
        <span className={block.element('header')}>
          <span className={block.element('media')}>{media}</span>
          <span className={block.element('text')}>
            <span className={block.element('title')}>{title}</span>
            {hasContent(tooltip) && (
              <span className={block.element('tooltip')}>
                <Tooltip nowrap={false}>{tooltip}</Tooltip>
              </span>
            )}
          </span>
          {infoIcon && <span className={block.element('info-icon')}>{infoIcon}</span>}
        </span>
        {hasContent(children) && <span className={block.element('content')}>{children}</span>}
      </button>
      <div className={block.element('actions')}>{actions}</div>
    </div>
  );
}
