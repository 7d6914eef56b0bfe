/*
 * Renders a row of a graphic, a heading with a tooltip, a line of up to two texts, and a meta
 * part. It takes no click handler of its own; whatever can be clicked comes in through the parts.
 * Each part but the heading gets its wrapper only if `hasContent` finds something in it, so what
 * is left out leaves no empty element.
 */
import './ListItemAvatar.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode, Ref } from 'react';

import { Tooltip } from '../../buttons/Tooltip/Tooltip';
import { createBlock } from '../../className';
import { hasContent } from '../../content';

export type ListItemAvatarProps = {
  /** Usually a name. */
  children?: ReactNode;
  graphic?: ReactNode;
  tooltip?: ReactNode;
  /** Stand below the name in one line. */
  secondaryText?: ReactNode;
  tertiaryText?: ReactNode;
  meta?: ReactNode;
  /**
   * Sets the modifier and `aria-disabled` alone. A button in `meta` has to be disabled by its
   * owner.
   */
  disabled?: boolean;
  ref?: Ref<HTMLLIElement>;
};

const block = createBlock('list-item-avatar');
const getModifiers = resolveGetBemMods<ListItemAvatarProps>({ settings: ['disabled'] });

/** A row that tells of a person and isn't clicked itself. */
export function ListItemAvatar({
  children,
  graphic,
  tooltip,
  secondaryText,
  tertiaryText,
  meta,
  disabled = false,
  ref,
}: ListItemAvatarProps) {
  // Either text brings the lower line, and only both bring the dot: '1001' and 'Sales' are parted
  // by it, 'Support' alone stands without.
  const hasSecondary = hasContent(secondaryText);
  const hasTertiary = hasContent(tertiaryText);
  return (
    <li ref={ref} className={block(getModifiers({ disabled }))} aria-disabled={disabled || undefined}>
      {hasContent(graphic) && <div className={block.element('graphic')}>{graphic}</div>}
      <div className={block.element('content-wrapper')}>
        <div className={block.element('heading')}>{children}</div>
        {hasContent(tooltip) && (
          <div className={block.element('tooltip')}>
            <Tooltip nowrap={false}>{tooltip}</Tooltip>
          </div>
        )}
        {(hasSecondary || hasTertiary) && (
          <div className={block.element('content')}>
            {secondaryText}
            {hasSecondary && hasTertiary && <span className={block.element('content-separator')}>•</span>}
            {tertiaryText}
          </div>
        )}
      </div>
      {hasContent(meta) && <div className={block.element('meta')}>{meta}</div>}
    </li>
  );
}
