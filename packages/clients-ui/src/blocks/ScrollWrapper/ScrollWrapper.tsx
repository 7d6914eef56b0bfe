/*
 * Renders a frame with an optional header before its children, and passes the wanted height to the
 * stylesheet as a custom property.
 */
import './ScrollWrapper.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { CSSProperties, ReactNode } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';

export type ScrollWrapperProps = {
  children?: ReactNode;
  /** Stays while the rest scrolls. */
  header?: ReactNode;
  /** In pixels. */
  height?: number;
};

const block = createBlock('scroll-wrapper');
const getModifiers = resolveGetBemMods<{ hasHeader: boolean }>({ settings: ['hasHeader'] });

/** A frame that scrolls, for where `ScrollContent` would be too much. */
export function ScrollWrapper({ children, header, height }: ScrollWrapperProps) {
  // One check decides both the modifier and the element, so the two can't disagree.
  const hasHeader = hasContent(header);
  // A height of 160 becomes "160px", and 0 still counts as given. The cast is needed because
  // `CSSProperties` doesn't know custom properties.
  const style = height === undefined ? undefined : ({ '--scroll-wrapper-height': `${height}px` } as CSSProperties);
  return (
    <div className={block(getModifiers({ hasHeader }))} style={style}>
      {hasHeader && <div className={block.element('header')}>{header}</div>}
      {children}
    </div>
  );
}
