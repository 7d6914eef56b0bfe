import { NotificationsPlaceContainer, Portal } from '@pelora/clients-ui';
import type { ShownByType } from '@pelora/notifications';

import { ConfirmationModal } from './ConfirmationModal';
import type { NotificationSurroundings } from './contracts';
import { NotificationSnackbar } from './NotificationSnackbar';

/** Warnings have no toast: they are only listed. */
const TOAST_TYPE_ORDER = ['error', 'info', 'info-actions', 'success'] as const;

/** All toasts and confirmations of the page. */
export function NotificationsPlace({
  shownByType,
  ...surroundings
}: NotificationSurroundings & { shownByType: ShownByType }) {
  return (
    <>
      <NotificationsPlaceContainer>
        {TOAST_TYPE_ORDER.flatMap((type) => shownByType[type]).map((notification) => (
          <NotificationSnackbar key={notification.id} notification={notification} {...surroundings} />
        ))}
      </NotificationsPlaceContainer>
      <Portal>
        {shownByType.confirmation.map((notification) => (
          <ConfirmationModal key={notification.id} notification={notification} {...surroundings} />
        ))}
      </Portal>
    </>
  );
}
