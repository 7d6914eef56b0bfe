/*
 * Puts an icon slot and a text slot into one span. Both colours and the size become modifiers of
 * the outer span; the icon itself is handed only its name and the size.
 */
import './IconText.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { Icon, type IconSize } from '../Icon/Icon';

type Color = 'gray' | 'primary' | 'green' | 'error';

export type IconTextProps = {
  /**
   * Undefined and an empty string both leave the icon out, but the slot around it is drawn all the
   * same.
   */
  icon?: string;
  /** Shown after the icon, or in its place. */
  content?: ReactNode;
  /** The text. */
  children?: ReactNode;
  colorIcon?: Color;
  color?: Color;
  size?: IconSize;
};

const block = createBlock('icon-text');
const getModifiers = resolveGetBemMods<IconTextProps>({ values: ['colorIcon', 'color', 'size'] });

/** An icon beside a text. */
export function IconText({ icon, content, children, colorIcon, color, size }: IconTextProps) {
  return (
    <span className={block(getModifiers({ colorIcon, color, size }))}>
      <span className={block.element('icon')}>
        {icon && <Icon icon={icon} size={size} />}
        {content}
      </span>
      <span className={block.element('text')}>{children}</span>
    </span>
  );
}
