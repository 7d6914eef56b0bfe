import { NotificationsPlaceContainer, Portal } from '@pelora/clients-ui';
import type { NotificationRow, ShownByType } from '@pelora/notifications';

import { ConfirmationModal } from './ConfirmationModal';
import type { NotificationSurroundings } from './contracts';
import { NotificationSnackbar } from './NotificationSnackbar';

/** Warnings have no toast: they are only listed. */
const TOAST_TYPE_ORDER = ['error', 'info', 'info-actions', 'success'] as const;

/** They tell which devices there are. What has failed isn't among them. */
const isDeviceNews = ({ group, category }: NotificationRow) =>
  group === 'GROUP_NOTIFICATIONS_DEVICES' ||
  category === 'NO_AVAILABLE_AUDIO_INPUT_SOURCE' ||
  category === 'NO_AVAILABLE_VIDEO_SOURCE';

type NotificationsPlaceProps = NotificationSurroundings & {
  shownByType: ShownByType;
  /** The user is being welcomed: news of the devices would only distract, and waits. */
  isWelcoming: boolean;
};

/** All toasts and confirmations of the page. */
export function NotificationsPlace({ shownByType, isWelcoming, ...surroundings }: NotificationsPlaceProps) {
  const toasts = TOAST_TYPE_ORDER.flatMap((type) => shownByType[type]);
  return (
    <>
      <NotificationsPlaceContainer>
        {(isWelcoming ? toasts.filter((toast) => !isDeviceNews(toast)) : toasts).map((notification) => (
          <NotificationSnackbar key={notification.id} notification={notification} {...surroundings} />
        ))}
      </NotificationsPlaceContainer>
      {/* Each in a place of its own: the newest lies over all dialogs that are open already. */}
      {shownByType.confirmation.map((notification) => (
        <Portal key={notification.id}>
          <ConfirmationModal notification={notification} {...surroundings} />
        </Portal>
      ))}
    </>
  );
}
