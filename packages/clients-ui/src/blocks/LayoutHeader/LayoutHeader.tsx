/*
 * Renders a header bar as a single div whose background and alignment come from its class name
 * alone.
 */
import './LayoutHeader.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type LayoutHeaderProps = {
  children?: ReactNode;
  /** "black-transparent" lies on video. */
  backgroundColor?: 'dark' | 'black-transparent';
  contentPosition?: 'center' | 'right';
};

const block = createBlock('layout-header');
const getModifiers = resolveGetBemMods<LayoutHeaderProps>({ values: ['backgroundColor', 'contentPosition'] });

/**
 * The background falls back to "dark", while a missing `contentPosition` stays undefined and
 * leaves the alignment to the stylesheet's base rule.
 */
export function LayoutHeader({ children, backgroundColor = 'dark', contentPosition }: LayoutHeaderProps) {
  return <div className={block(getModifiers({ backgroundColor, contentPosition }))}>{children}</div>;
}
