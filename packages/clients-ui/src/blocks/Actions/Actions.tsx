import './Actions.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type ActionsProps = {
  /** `ActionsItem` elements. */
  children?: ReactNode;
  direction?: 'row' | 'column';
  spacing?: 'dense' | 'medium' | 'wide' | 'spaceBetween';
  toRight?: boolean;
  toCenter?: boolean;
  toTop?: boolean;
  maxHeight?: boolean;
};

export type ActionsItemProps = {
  children?: ReactNode;
  /** Takes the free space. */
  grow?: boolean;
  /** Has no distance to its neighbours. */
  noIndent?: boolean;
  noShrink?: boolean;
};

const block = createBlock('actions');
const getModifiers = resolveGetBemMods<ActionsProps>({
  settings: ['toRight', 'toCenter', 'toTop', 'maxHeight'],
  values: ['direction', 'spacing'],
});
const getItemModifiers = resolveGetBemMods<ActionsItemProps>({ settings: ['grow', 'noIndent', 'noShrink'] });

/** Lays out buttons and other controls, side by side or one above the other. */
export function Actions({ children, direction = 'row', ...layout }: ActionsProps) {
  return <div className={block(getModifiers({ direction, ...layout }))}>{children}</div>;
}

export function ActionsItem({ children, ...layout }: ActionsItemProps) {
  return <div className={block.element('item', getItemModifiers(layout))}>{children}</div>;
}
