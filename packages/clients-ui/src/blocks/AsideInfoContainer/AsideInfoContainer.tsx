/*
 * Wraps content and puts a place for actions after it, with a modifier while active.
 */
import './AsideInfoContainer.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';

export type AsideInfoContainerProps = {
  children?: ReactNode;
  /**
   * Called on each render. Without it the element for the actions is still there, but empty.
   */
  renderAsideInfoActions?: () => ReactNode;
  active?: boolean;
};

const block = createBlock('aside-info-container');
const getModifiers = resolveGetBemMods<AsideInfoContainerProps>({ settings: ['active'] });

export function AsideInfoContainer({ children, renderAsideInfoActions, active = false }: AsideInfoContainerProps) {
  return (
    <div className={block(getModifiers({ active }))}>
      {children}
      <div className={block.element('actions')}>{renderAsideInfoActions?.()}</div>
    </div>
  );
}
