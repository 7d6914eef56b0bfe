import './CardList.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type CardListProps = {
  children?: ReactNode;
  /** As many cards in a row as there is room for. */
  responsiveItems?: boolean;
};

const block = createBlock('card-list');
const getModifiers = resolveGetBemMods<CardListProps>({ settings: ['responsiveItems'] });

export function CardList({ children, responsiveItems }: CardListProps) {
  return <div className={block(getModifiers({ responsiveItems }))}>{children}</div>;
}
