import './List.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type ListProps = {
  children?: ReactNode;
  /** Rows stand close together, and reach the edges. */
  compact?: boolean;
  /** Lower rows. */
  dense?: boolean;
  theme?: 'responsive';
};

const block = createBlock('list');
const getModifiers = resolveGetBemMods<ListProps>({ settings: ['compact', 'dense'], values: ['theme'] });

/** Holds `ListItem` and `ListItemAvatar` rows. */
export function List({ children, ...look }: ListProps) {
  return <ul className={block(getModifiers(look))}>{children}</ul>;
}
