import './LayoutContent.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type LayoutContentProps = {
  children?: ReactNode;
  column?: boolean;
  centered?: boolean;
  /** Cuts off what is too large. */
  isContained?: boolean;
};

type FooterItemSize = 'regular' | 'less-big' | 'small';

export type FooterWorkspaceGridItemProps = {
  children?: ReactNode;
  /** "small" takes only what it needs, the others share the rest. */
  size?: FooterItemSize;
  /** Where there is little room. */
  sizeTablet?: FooterItemSize;
};

const content = createBlock('layout-content');
const getModifiers = resolveGetBemMods<LayoutContentProps>({ settings: ['column', 'centered', 'isContained'] });
const footerGrid = createBlock('footer-workspace-grid');
const getItemModifiers = resolveGetBemMods<FooterWorkspaceGridItemProps>({ values: ['size', 'sizeTablet'] });

/** Fills the place it is given, in a row or a column. */
export function LayoutContent({ children, ...look }: LayoutContentProps) {
  return <div className={content(getModifiers(look))}>{children}</div>;
}

/** Stands above tabs. */
export function LayoutTabHeader({ children }: { children?: ReactNode }) {
  return <div className="layout-tab-header">{children}</div>;
}

/** The bar below the workspace. */
export function FooterWorkspaceGrid({ children }: { children?: ReactNode }) {
  return <div className={footerGrid()}>{children}</div>;
}

export function FooterWorkspaceGridItem({ children, size = 'regular', sizeTablet }: FooterWorkspaceGridItemProps) {
  return <div className={footerGrid.element('item', getItemModifiers({ size, sizeTablet }))}>{children}</div>;
}
