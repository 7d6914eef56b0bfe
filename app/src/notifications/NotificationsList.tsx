/*
 * Draws the notifications panel: a row of controls above either a hint that there is nothing or
 * the scrolling list. What is listed comes from the store, and the work behind the buttons is
 * passed in as functions, so this component holds no state but whether a download is running.
 * Failures of downloading and deleting end in the debug log and are not shown to the user here.
 */
import './NotificationsList.css';

import { ButtonBadge, createBlock, Divider, Icon, ListAction, ScrollContent, Text } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import type { NotificationRow } from '@pelora/notifications';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import { useState } from 'react';

import { useMessages } from '../shared';
import { NotificationsListRow } from './NotificationsListRow';
import type { ExportedNotifications } from './saveLogsAndNotifications';

export type NotificationsListProps = {
  /**
   * Shown in the order given; nothing is sorted here, so the store has to deliver the newest
   * first. It is read while the observer renders, which is how MobX knows when to draw again.
   */
  notificationsStore: { readonly listed: readonly NotificationRow[] };
  toSettingsAdditionalNotification(): void;
  exportNotifications(): Promise<ExportedNotifications>;
  saveLogsAndNotifications(exported: ExportedNotifications): Promise<void>;
  removeAllNotifications(): Promise<void>;
};

const block = createBlock('notifications-list');
const logError = createDebugLogger('NotificationsList').resolveDebugByMessage('error');

/** What the client has told, newest first. */
export const NotificationsList = observer(function NotificationsList({
  notificationsStore: { listed },
  toSettingsAdditionalNotification,
  exportNotifications,
  saveLogsAndNotifications,
  removeAllNotifications,
}: NotificationsListProps) {
  const formatMessage = useMessages();
  // Disables the download button, so a second export can't start while the first is running.
  const [isBusy, setIsBusy] = useState(false);

  const downloadLogs = () => {
    setIsBusy(true);
    // What is exported goes straight into saving, so a failed export saves nothing. `catch` stands
    // before `finally`, which frees the button after success and failure alike.
    void exportNotifications()
      .then(saveLogsAndNotifications)
      .catch(logError)
      .finally(() => setIsBusy(false));
  };

  return (
    <div className={block()}>
      <div className={block.element('controls')}>
        <ButtonBadge stacked icon="settings" onClick={() => toSettingsAdditionalNotification()}>
          {formatMessage(texts.settings)}
        </ButtonBadge>
        <ButtonBadge stacked icon={isBusy ? 'downloading' : 'download'} disabled={isBusy} onClick={downloadLogs}>
          {formatMessage(texts.downloadLogs)}
        </ButtonBadge>
        <ButtonBadge
          stacked
          icon="delete"
          disabled={listed.length === 0}
          onClick={() => void removeAllNotifications().catch(logError)}
        >
          {formatMessage(texts.deleteAll)}
        </ButtonBadge>
      </div>
      <Divider />
      {listed.length === 0 ? (
        <div className={block.element('empty')}>
          <Icon icon="notifications_off" size="medium" color="gray" />
          <Text centered color="hint">
            {formatMessage(texts.youDoNotHaveNotifications)}
          </Text>
        </div>
      ) : (
        <div className={block.element('scrolling')}>
          <ScrollContent>
            <div className={block.element('rows')}>
              <ListAction>
                {listed.map((notification) => (
                  <NotificationsListRow key={notification.id} notification={notification} />
                ))}
              </ListAction>
            </div>
          </ScrollContent>
        </div>
      )}
    </div>
  );
});
