/*
 * Renders a short text in a span, with a modifier that says whether it may wrap.
 */
import './Caption.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type CaptionProps = { children?: ReactNode; nowrap?: boolean };

const block = createBlock('caption');
const getModifiers = resolveGetBemMods<CaptionProps>({ settings: ['nowrap'] });

/**
 * `nowrap` is on unless told otherwise, so longer texts have to pass false, as `CaptionBlock`
 * does.
 */
export function Caption({ children, nowrap = true }: CaptionProps) {
  return <span className={block(getModifiers({ nowrap }))}>{children}</span>;
}
