/*
 * Builds two views over the same notifications store: a place that shows the current
 * notifications, and a side panel that lists them and is loaded on demand. The place receives what
 * is shown by type and a welcoming flag. The panel receives the store itself, together with the
 * commands for export and removal and the helper that saves logs through the shell.
 */
import { messagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';
import type { ComponentType } from 'react';

import { NotificationsPlace } from '../../notifications';
import { ACTIONS_PRIORITY, createAsideContentObserver, createLateView } from '../../shared';
import type { Needs } from '../parts';

export function createNotificationsPlace(
  {
    notificationsStore,
    intlStore,
    actionsOrchestrator,
    appSettingsState,
    hasActiveCallOrStream,
  }: Needs<'notificationsStore' | 'intlStore' | 'actionsOrchestrator' | 'appSettingsState' | 'hasActiveCallOrStream'>,
  { hasTourAhead }: { hasTourAhead: () => boolean },
): ComponentType {
  // A call or stream outweighs both reasons to welcome: in initial setup mode without a call this
  // gives true, and once a call is active it gives false, even with a tour ahead.
  const isWelcoming = () => (appSettingsState.isInitialSetupMode || hasTourAhead()) && !hasActiveCallOrStream();
  // The store and the flag are read while rendering, which lets `observer` track the observables
  // behind them. Values computed outside the component would stay as they were at creation.
  return observer(function Notifications() {
    return (
      <NotificationsPlace
        shownByType={notificationsStore.shownByType}
        isWelcoming={isWelcoming()}
        formatMessage={intlStore.formatMessage}
        actionsOrchestrator={actionsOrchestrator}
        actionsPriority={ACTIONS_PRIORITY.notification}
      />
    );
  });
}

export function createNotificationsPanel({
  application,
  notificationsStore,
  navigation,
  shellApi,
}: Needs<'application' | 'notificationsStore' | 'navigation' | 'shellApi'>): ComponentType {
  const commands = application.commands.notifications;
  return createLateView(async () => {
    // The list and the saving helper come from one dynamic import, so neither is loaded before the
    // loader of this view runs.
    const { NotificationsList, saveLogsAndNotifications } = await import('../../notifications/late');
    return createAsideContentObserver({
      title: messagesDescriptors.notifications,
      isIndentationContainer: false,
      onClickClose: navigation.toHome,
      Content: () => (
        <NotificationsList
          notificationsStore={notificationsStore}
          toSettingsAdditionalNotification={navigation.toSettingsAdditionalNotification}
          exportNotifications={commands.export}
          saveLogsAndNotifications={(exported) => saveLogsAndNotifications(shellApi, exported)}
          removeAllNotifications={commands.removeAll}
        />
      ),
    });
  });
}
