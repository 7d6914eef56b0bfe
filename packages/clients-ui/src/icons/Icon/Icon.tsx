import './Icon.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { CustomSvgIcons, isCustomIcon } from './customSvgIcons';
import { MaterialIconNames } from './materialIconNames';

export type IconSize = 'regular' | 'inherit' | 'smallest' | 'small' | 'lessened' | 'medium' | 'big' | 'biggest';
export type IconColor = 'gray' | 'error' | 'secondary' | 'dark-gray' | 'blue-gray' | 'light' | 'primary' | 'disabled';

export type IconProps = {
  /** A glyph of the icon font, or one of `CustomSvgIcons`. */
  icon: string;
  isOutlined?: boolean;
  color?: IconColor;
  /** "inherit": as large as the text around. */
  size?: IconSize;
  title?: string;
  tooltip?: ReactNode;
};

const block = createBlock('icon');
const getModifiers = resolveGetBemMods<IconProps>({ settings: ['isOutlined'], values: ['color', 'size'] });
const outlinedNames = new Set(Object.values(MaterialIconNames));

/** What stands for the icon `name`, and whether it can be had outlined. */
export function getIconContent(name: string, isOutlined = false): { content: ReactNode; isOutlined: boolean } {
  if (isCustomIcon(name)) return { content: CustomSvgIcons[name], isOutlined: false };
  return { content: name, isOutlined: isOutlined && outlinedNames.has(name) };
}

/** A pictogram. Screen readers pass over it unless it has a title. */
export function Icon({ icon, isOutlined, color, size = 'regular', title, tooltip }: IconProps) {
  const shown = getIconContent(icon, isOutlined);
  const glyph = (
    <i
      className={block(getModifiers({ color, size, isOutlined: shown.isOutlined }))}
      title={title}
      translate="no"
      {...(title ? { role: 'img', 'aria-label': title } : { 'aria-hidden': true })}
    >
      {shown.content}
    </i>
  );
  if (tooltip == null) return glyph;
  return (
    <span className={block.element('wrapper')}>
      {glyph}
      <span className={block.element('tooltip')}>{tooltip}</span>
    </span>
  );
}
