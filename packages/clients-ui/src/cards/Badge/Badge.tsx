/*
 * Wraps its content in one element whose class name carries the look.
 */
import './Badge.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type BadgeProps = {
  children?: ReactNode;
  color?: 'light' | 'blue' | 'red';
  square?: boolean;
  size?: 'medium' | 'small' | 'extra-small';
  variant?: 'counter';
};

const block = createBlock('badge');
const getModifiers = resolveGetBemMods<BadgeProps>({ settings: ['square'], values: ['size', 'color', 'variant'] });

/**
 * Size and variant have defaults, color has none: without it undefined goes to getModifiers, and
 * the color is left to the styles.
 */
export function Badge({ children, color, square, size = 'medium', variant = 'counter' }: BadgeProps) {
  return <div className={block(getModifiers({ square, size, color, variant }))}>{children}</div>;
}
