import './NotificationsPlaceContainer.css';

import type { ReactNode } from 'react';

import { createBlock } from '../../className';
import { Portal } from '../../menus/Portal/Portal';

const block = createBlock('notifications-place');

/** Where the toasts of the page stand, above everything else. */
export function NotificationsPlaceContainer({ children }: { children?: ReactNode }) {
  return (
    <Portal>
      <div className={block()}>{children}</div>
    </Portal>
  );
}
