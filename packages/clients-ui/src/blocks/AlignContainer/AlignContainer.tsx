/*
 * A container that places its children by class names alone, with the styles in its stylesheet.
 */
import './AlignContainer.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type AlignContainerProps = {
  children?: ReactNode;
  fullHeight?: boolean;
  fullWidth?: boolean;
  isColumn?: boolean;
  vertical?: 'center';
  horizontal?: 'center' | 'left' | 'right';
};

const block = createBlock('align-container');
const getModifiers = resolveGetBemMods<AlignContainerProps>({
  settings: ['fullHeight', 'fullWidth', 'isColumn'],
  values: ['vertical', 'horizontal'],
});

/**
 * Taking `children` out leaves just the layout props for the modifiers. Without any props it is a
 * plain block around its children.
 */
export function AlignContainer({ children, ...alignment }: AlignContainerProps) {
  return <div className={block(getModifiers(alignment))}>{children}</div>;
}
