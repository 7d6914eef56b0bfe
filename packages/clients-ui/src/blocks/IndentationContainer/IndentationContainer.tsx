/*
 * Wraps its children in a div whose class name carries four switches and four sizes, one of each
 * per side. The spacing itself is left to the stylesheet.
 */
import './IndentationContainer.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

type IndentSize = 'normal' | 'small' | 'middle' | 'big' | 'biggest';

export type IndentationContainerProps = {
  children?: ReactNode;
  top?: boolean;
  right?: boolean;
  bottom?: boolean;
  left?: boolean;
  topSize?: IndentSize;
  rightSize?: IndentSize;
  bottomSize?: IndentSize;
  leftSize?: IndentSize;
};

const block = createBlock('indentation-container');
/**
 * The switches are listed as settings and the sizes as values, so a new side needs an entry in
 * both lists.
 */
const getModifiers = resolveGetBemMods<IndentationContainerProps>({
  settings: ['top', 'right', 'bottom', 'left'],
  values: ['topSize', 'rightSize', 'bottomSize', 'leftSize'],
});

/** Space around its content, on all sides unless they are switched off. */
export function IndentationContainer({
  children,
  top = true,
  right = true,
  bottom = true,
  left = true,
  topSize = 'normal',
  rightSize = 'normal',
  bottomSize = 'normal',
  leftSize = 'normal',
}: IndentationContainerProps) {
  // A size is handed over even for a side that is off: with `top={false}`, `topSize` is still
  // "normal".
  return (
    <div className={block(getModifiers({ top, right, bottom, left, topSize, rightSize, bottomSize, leftSize }))}>
      {children}
    </div>
  );
}
