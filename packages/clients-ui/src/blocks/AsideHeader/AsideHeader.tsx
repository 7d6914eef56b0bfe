import './AsideHeader.css';

import type { ReactNode } from 'react';

import { createBlock } from '../../className';

const block = createBlock('aside-header');

/** The head of the column beside the workspace. */
export function AsideHeader({ children }: { children?: ReactNode }) {
  return <div className={block()}>{children}</div>;
}
