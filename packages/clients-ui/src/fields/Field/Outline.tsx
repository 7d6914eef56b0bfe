import './Outline.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type OutlineProps = {
  /** A label that stands in the line. */
  children?: ReactNode;
  /** Opens the line for the label. */
  notched?: boolean;
  variant?: 'focused';
};

const block = createBlock('outline');
const getModifiers = resolveGetBemMods<OutlineProps>({ settings: ['notched'], values: ['variant'] });

/** A frame around its nearest positioned parent. */
export function Outline({ children, notched = false, variant }: OutlineProps) {
  return (
    <div className={block(getModifiers({ notched, variant }))}>
      <div className={block.element('leading')} />
      {children != null && <div className={block.element('notch')}>{children}</div>}
      <div className={block.element('trailing')} />
    </div>
  );
}
