import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { HoverMenu } from '../../menus/HoverMenu/HoverMenu';

type ContactItemTooltipProps = { anchor: ReactNode; tooltip: string; inModal?: boolean };

const block = createBlock('contact-item');

/** Stands to the right of the row, and stays while the pointer is on it: its text can be selected. */
export function ContactItemTooltip({ anchor, tooltip, inModal }: ContactItemTooltipProps) {
  return (
    <HoverMenu
      renderAnchor={() => anchor}
      placement="right"
      isFlip={false}
      offsetMain={0}
      offsetCross={0}
      theme="tooltip"
      inModal={inModal}
    >
      <div className={block.element('tooltip')}>
        <span className={block.element('tooltip-triangle')} />
        <div className={block.element('tooltip-content')}>{tooltip}</div>
      </div>
    </HoverMenu>
  );
}
