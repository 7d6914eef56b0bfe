/*
 * Renders an icon in a block whose colour and size are BEM modifiers, with an optional tooltip
 * placed before the icon.
 */
import './IconCircle.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { Tooltip } from '../../buttons/Tooltip/Tooltip';
import { createBlock } from '../../className';
import { hasContent } from '../../content';
import { Icon } from '../Icon/Icon';

export type IconCircleProps = {
  icon: string;
  tooltip?: ReactNode;
  size?: 'small' | 'medium' | 'big';
  color?: 'dark-gray' | 'blue' | 'green' | 'orange' | 'red' | 'error' | 'disabled';
};

const block = createBlock('icon-circle');
const getModifiers = resolveGetBemMods<IconCircleProps>({ values: ['color', 'size'] });

export function IconCircle({ icon, tooltip, size = 'medium', color = 'dark-gray' }: IconCircleProps) {
  // The tooltip and its wrapper are left out together when there is no content, so no empty
  // element remains. The size modifier goes on the block alone; the icon is told to inherit its
  // size.
  return (
    <span className={block(getModifiers({ color, size }))}>
      {hasContent(tooltip) && (
        <span className={block.element('tooltip')}>
          <Tooltip>{tooltip}</Tooltip>
        </span>
      )}
      <Icon icon={icon} size="inherit" />
    </span>
  );
}
