import './SplitButtons.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type SplitButtonsProps = {
  /** Each in a `SplitButtonsItem`. */
  children?: ReactNode;
  directions?: 'row' | 'column';
  rounded?: boolean;
  /** Draws no line between the buttons. */
  withoutSplit?: boolean;
  /** Leaves no gap between the buttons. */
  joined?: boolean;
};

const block = createBlock('split-buttons');
const getModifiers = resolveGetBemMods<SplitButtonsProps>({
  settings: ['rounded', 'withoutSplit', 'joined'],
  values: ['directions'],
});

/** Buttons that belong together, on one common ground. */
export function SplitButtons({ children, directions = 'row', ...look }: SplitButtonsProps) {
  return <div className={block(getModifiers({ ...look, directions }))}>{children}</div>;
}

export function SplitButtonsItem({ children }: { children?: ReactNode }) {
  return <div className={block.element('item')}>{children}</div>;
}
