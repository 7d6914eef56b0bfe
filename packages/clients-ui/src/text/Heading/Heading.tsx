/*
 * Renders a title with an optional icon before it. The element is a plain div, so `type` selects a
 * look and not a heading level in the document.
 */
import './Heading.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type HeadingProps = {
  children?: ReactNode;
  /** An element, usually an `Icon`. */
  icon?: ReactNode;
  type?: 'inherit' | 'body1' | 'body2' | 'headline5' | 'headline6' | 'subtitle1' | 'widget' | 'modal';
  indented?: boolean;
  centered?: boolean;
};

const block = createBlock('heading');
/**
 * `icon` is listed with the flags although it holds an element: for the class it matters whether
 * there is one, not which.
 */
const getModifiers = resolveGetBemMods<HeadingProps>({ settings: ['indented', 'centered', 'icon'], values: ['type'] });

export function Heading({ children, icon, type = 'inherit', indented = false, centered = false }: HeadingProps) {
  return (
    <div className={block(getModifiers({ indented, centered, icon, type }))}>
      {icon && <span className={block.element('icon')}>{icon}</span>}
      {children}
    </div>
  );
}
