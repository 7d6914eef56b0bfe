/*
 * Renders an icon at the smallest size followed by a text, with the colour passed to the block as
 * a BEM modifier.
 */
import './IconBadge.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { Icon } from '../Icon/Icon';

export type IconBadgeProps = { icon: string; title?: ReactNode; color?: 'primary' | 'red' | 'green' | 'gray' };

const block = createBlock('icon-badge');
const getModifiers = resolveGetBemMods<IconBadgeProps>({ values: ['color'] });

/** An icon with a short text. */
export function IconBadge({ icon, title, color = 'primary' }: IconBadgeProps) {
  // The text element is rendered even without a title, and is then an empty span.
  return (
    <span className={block(getModifiers({ color }))}>
      <Icon icon={icon} size="smallest" />
      <span className={block.element('text')}>{title}</span>
    </span>
  );
}
