import './OnAir.css';

import { resolveGetBemMods } from '@pelora/utils';
import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { Icon } from '../../icons/Icon/Icon';

export type OnAirProps = {
  /** Whether one watches live. */
  active?: boolean;
  description?: ReactNode;
  onClick?: () => void;
};

const block = createBlock('on-air');
const getModifiers = resolveGetBemMods<OnAirProps>({ settings: ['active'] });

/** The mark of a live stream, and the way back to the live edge. */
export function OnAir({ active = false, description, onClick }: OnAirProps) {
  return (
    <button type="button" className={block(getModifiers({ active }))} aria-pressed={active} onClick={() => onClick?.()}>
      <span className={block.element('icon')}>
        <Icon icon="fiber_manual_record" size="inherit" />
      </span>
      <span className={block.element('description')}>{description}</span>
    </button>
  );
}
