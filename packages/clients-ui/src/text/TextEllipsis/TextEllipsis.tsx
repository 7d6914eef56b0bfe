/*
 * Renders inline text in a span and passes `lineClamp` on as a BEM modifier; nothing is cut in the
 * component, that is left to CSS.
 */
import './TextEllipsis.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type TextEllipsisProps = {
  children?: ReactNode;
  /** Lines that are shown before the text is cut. */
  lineClamp?: 1 | 2 | 3;
};

const block = createBlock('text-ellipsis');
const getModifiers = resolveGetBemMods<TextEllipsisProps>({ values: ['lineClamp'] });

export function TextEllipsis({ children, lineClamp }: TextEllipsisProps) {
  return <span className={block(getModifiers({ lineClamp }))}>{children}</span>;
}
