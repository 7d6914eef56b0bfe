/*
 * Renders a native label with optional cutting of long text.
 */
import './Label.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type LabelProps = {
  children?: ReactNode;
  /** The id of the control that it names. */
  htmlFor?: string;
  /** Cuts the text after `lineClamp` lines. */
  nowrap?: boolean;
  lineClamp?: 1 | 2;
  className?: string;
};

const block = createBlock('label');
/**
 * `lineClamp` is listed under values because its number matters, while `nowrap` is a plain flag.
 */
const getModifiers = resolveGetBemMods<LabelProps>({ settings: ['nowrap'], values: ['lineClamp'] });

/**
 * `lineClamp` is 1 unless given, so a label with only `nowrap` asks for one line.
 */
export function Label({ children, htmlFor = '', nowrap = false, lineClamp = 1, className }: LabelProps) {
  return (
    <label className={block(getModifiers({ nowrap, lineClamp }), className)} htmlFor={htmlFor}>
      {children}
    </label>
  );
}
