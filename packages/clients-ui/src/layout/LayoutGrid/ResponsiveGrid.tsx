/*
 * Draws cells in two nested elements, where the inner one holds the cells and carries the indent
 * modifier. A cell turns its common span and its alignment into modifiers. Spans for single
 * devices become extra classes through `getDeviceClasses`.
 */
import './LayoutGrid.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { getDeviceClasses, type GridCellSpans } from './cellSpans';

export type ResponsiveGridProps = {
  children?: ReactNode;
  /** Room around the cells. */
  hasIndent?: boolean;
};

export type ResponsiveGridCellProps = GridCellSpans & { children?: ReactNode; align?: 'bottom' };

const block = createBlock('responsive-grid');
const getInnerModifiers = resolveGetBemMods<ResponsiveGridProps>({ settings: ['hasIndent'] });
const getCellModifiers = resolveGetBemMods<ResponsiveGridCellProps>({ values: ['span', 'align'] });

/** Columns for widgets and pictures. */
export function ResponsiveGrid({ children, hasIndent = true }: ResponsiveGridProps) {
  return (
    <div className={block()}>
      <div className={block.element('inner', getInnerModifiers({ hasIndent }))}>{children}</div>
    </div>
  );
}

export function ResponsiveGridCell({ children, span, align, ...spans }: ResponsiveGridCellProps) {
  // The bare cell class is the prefix: `spanTablet={4}` adds one ending in `--span-4-tablet`, and
  // a device without a span adds nothing.
  const deviceClasses = getDeviceClasses(block.element('cell'), spans);
  return <div className={block.element('cell', getCellModifiers({ span, align }), deviceClasses)}>{children}</div>;
}
