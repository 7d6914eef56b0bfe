import './Panel.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { KeyboardEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';

export type PanelProps = { children?: ReactNode; testid?: string; onKeyDown?: KeyboardEventHandler };

export type PanelBlockProps = {
  children?: ReactNode;
  /** Takes the height that the other blocks leave, and scrolls. */
  withScroll?: boolean;
};

export type PanelActionsItemProps = {
  children?: ReactNode;
  /** A line below. Without children there is only that. */
  divider?: boolean;
};

const panel = createBlock('panel');
const getBlockModifiers = resolveGetBemMods<PanelBlockProps>({ settings: ['withScroll'] });
const panelActions = createBlock('panel-actions');
const getItemModifiers = resolveGetBemMods<PanelActionsItemProps>({ settings: ['divider'] });

/** The frame of what stands in a side column, made of `PanelBlock`. */
export function Panel({ children, testid, onKeyDown }: PanelProps) {
  return (
    <div className={panel()} data-testid={testid} onKeyDown={onKeyDown}>
      {children}
    </div>
  );
}

export function PanelBlock({ children, withScroll }: PanelBlockProps) {
  return <div className={panel.element('block', getBlockModifiers({ withScroll }))}>{children}</div>;
}

export function PanelActions({ children }: { children?: ReactNode }) {
  return <ul className={panelActions()}>{children}</ul>;
}

export function PanelActionsItem({ children, divider = false }: PanelActionsItemProps) {
  if (!children && !divider) return null;
  return <li className={panelActions.element('item', getItemModifiers({ divider }))}>{children}</li>;
}
