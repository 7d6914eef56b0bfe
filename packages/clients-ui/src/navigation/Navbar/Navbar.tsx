/*
 * Renders the navigation bar as a `nav` with its children first and an optional footer after them,
 * and a divider that takes no props.
 */
import './Navbar.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type NavbarProps = {
  children?: ReactNode;
  /** Stands at the end of the bar. */
  footer?: ReactNode;
  horizontal?: boolean;
};

const block = createBlock('navbar');
/**
 * `horizontal` is the one prop handed on as a modifier; children and footer are only placed.
 */
const getModifiers = resolveGetBemMods<NavbarProps>({ settings: ['horizontal'] });

/** The bar that leads through the client. */
export function Navbar({ children, footer, horizontal }: NavbarProps) {
  return (
    <nav className={block(getModifiers({ horizontal }))}>
      {children}
      {footer && <div className={block.element('footer')}>{footer}</div>}
    </nav>
  );
}

export function NavDivider() {
  return <div className="nav-divider" />;
}
