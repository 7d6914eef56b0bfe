import './LayoutGrid.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { getDeviceClasses, type GridCellSpans } from './cellSpans';

export type LayoutGridInnerProps = {
  children?: ReactNode;
  /** Twelve columns also where there is little room. */
  noresponse?: boolean;
  /** Columns as wide as what they hold. */
  maxcontent?: boolean;
};

export type LayoutGridCellProps = GridCellSpans & {
  children?: ReactNode;
  /** Keeps its share of the width. */
  noresponse?: boolean;
  align?: 'bottom';
};

const block = createBlock('layout-grid');
const getInnerModifiers = resolveGetBemMods<LayoutGridInnerProps>({ settings: ['noresponse', 'maxcontent'] });
const getCellModifiers = resolveGetBemMods<LayoutGridCellProps>({
  settings: ['noresponse'],
  values: ['span', 'align'],
});

/** Columns for forms and dialogs: a `LayoutGrid` holds a `LayoutGridInner`, and that the cells. */
export function LayoutGrid({ children }: { children?: ReactNode }) {
  return <div className={block()}>{children}</div>;
}

export function LayoutGridInner({ children, noresponse = false, maxcontent = false }: LayoutGridInnerProps) {
  return <div className={block.element('inner', getInnerModifiers({ noresponse, maxcontent }))}>{children}</div>;
}

export function LayoutGridCell({ children, noresponse = false, span, align, ...spans }: LayoutGridCellProps) {
  const deviceClasses = getDeviceClasses(block.element('cell'), spans);
  return (
    <div className={block.element('cell', getCellModifiers({ noresponse, span, align }), deviceClasses)}>
      {children}
    </div>
  );
}
