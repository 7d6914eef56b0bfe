/*
 * Renders inline text in a span whose look comes from BEM modifiers built out of the props.
 */
import './Text.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type TextProps = {
  children?: ReactNode;
  type?: 'normal' | 'body1' | 'heading-secondary' | 'small' | 'smallest' | 'inherit';
  color?: 'hint' | 'gray' | 'error' | 'green' | 'on-secondary' | 'on-dark';
  nowrap?: boolean;
  centered?: boolean;
  fullWidth?: boolean;
  /** A number is in pixels. */
  width?: number | string;
  /** The raw value behind a formatted text. */
  dataValue?: string;
};

const block = createBlock('text');
/**
 * Only the props listed here become modifiers, so a new look has to be added both here and to the
 * call in `Text`.
 */
const getModifiers = resolveGetBemMods<TextProps>({
  settings: ['nowrap', 'centered', 'fullWidth'],
  values: ['type', 'color'],
});

export function Text({
  children,
  type = 'normal',
  color,
  nowrap = false,
  centered,
  fullWidth,
  width,
  dataValue,
}: TextProps) {
  // Just `undefined` leaves the style out, so a `width` of 0 still reaches the span.
  return (
    <span
      className={block(getModifiers({ type, color, nowrap, centered, fullWidth }))}
      data-value={dataValue}
      style={width === undefined ? undefined : { width }}
    >
      {children}
    </span>
  );
}
