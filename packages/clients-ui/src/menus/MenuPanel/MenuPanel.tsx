import './MenuPanel.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { KeyboardEventHandler, ReactNode } from 'react';

import { createBlock } from '../../className';

export type MenuPanelProps = {
  children?: ReactNode;
  open?: boolean;
  fullwidth?: boolean;
  /** For a menu that opens inside a dialog. */
  inModal?: boolean;
  position?: 'static';
  theme?: 'squared' | 'tooltip';
  zoom?: 'normal' | 'mini';
  dataId?: string;
};

const block = createBlock('menu');
const getModifiers = resolveGetBemMods<MenuPanelProps>({
  settings: ['open', 'fullwidth', 'inModal'],
  values: ['position', 'theme', 'zoom'],
});

/** The surface of every menu, popover and hover card. */
export function MenuPanel({ children, dataId, open = false, fullwidth = false, ...look }: MenuPanelProps) {
  return (
    <div className={block(getModifiers({ open, fullwidth, ...look }))} data-id={dataId}>
      {children}
    </div>
  );
}

/** Holds the anchor of a menu and, where the menu opens in place, its panel. */
export function MenuAnchor(props: { children?: ReactNode; onKeyDown?: KeyboardEventHandler }) {
  return <div className="menu--anchor" {...props} />;
}
