/*
 * Builds the settings screen for start and close, automatic display and confirmations as plain
 * group data, and hands it to one component to draw. Switch positions are read from the app
 * settings state or the notification settings during render, so the observer follows them. Changes
 * go the other way, through handlers made by one logging toggle wrapper. What is on offer depends
 * on whether the client runs in a browser and whether auto-run is available.
 */
import { type SettingsToggleGroupProps, SettingsToggleGroups } from '@pelora/clients-ui';
import { createDebugLogger } from '@pelora/features';
import { messagesDescriptors as texts } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

import { createToggleHandler, type Notificator, SettingsScreen, useMessages } from '../../shared';
import { useToggleItem } from '../useToggleItem';
import { confirmationSettingItems } from './confirmationSettingItems';
import type { LaunchSettingsProps } from './LaunchUpdateAdditionalSettingsAside';

/**
 * The common shape of whatever is switched by two calls instead of one setter with a boolean.
 */
type Switchable = { activate(): unknown; deactivate(): unknown };
type WindowGroup = Switchable & { groupId: string };

type AutoOpenWindowsSettingsAsideProps = LaunchSettingsProps & {
  /**
   * Two levels of lookup: windows are asked about by group, confirmations by group and category
   * within it.
   */
  notificationSettings: {
    hasActiveGroup(groupId: string): boolean;
    hasActiveItem(groupId: string, category: string): boolean;
  };
  inviteOrAddParticipants: WindowGroup;
  releaseNotes: WindowGroup;
  confirmations: Notificator['confirms'];
  /** There is no window to keep, and no notes of releases. */
  isInBrowser: boolean;
};

const safeAutoOpenWindowsSettingsHandler = createToggleHandler(createDebugLogger('AutoOpenWindowsSettingsAside'));

/**
 * Turns an activate/deactivate pair into one boolean handler. The result of the call is returned,
 * so the wrapper receives a promise if there is one.
 */
const switching = (target: Switchable) =>
  safeAutoOpenWindowsSettingsHandler((isOn: boolean) => (isOn ? target.activate() : target.deactivate()));

/** How the client starts and closes, what opens by itself, and what is asked about. */
export const AutoOpenWindowsSettingsAside = observer(function AutoOpenWindowsSettingsAside({
  appSettingsState: state,
  appSettingsCommands: commands,
  notificationSettings,
  inviteOrAddParticipants,
  releaseNotes,
  confirmations,
  isAvailableAutoRun,
  isInBrowser,
  toAdditionalSettings,
}: AutoOpenWindowsSettingsAsideProps) {
  const formatMessage = useMessages();
  const item = useToggleItem();
  // The command functions are passed detached from `commands`, so they must work without it as
  // `this`. When auto-run isn't available its row stays in place, disabled and with a note that
  // says so.
  const startup: SettingsToggleGroupProps = {
    id: 'startup',
    title: formatMessage(texts.settingsLaunchAndClose),
    items: [
      item({
        id: 'auto-run',
        title: texts.autoRun,
        hint: texts.autoRunHint,
        isDisabled: !isAvailableAutoRun,
        note: isAvailableAutoRun ? undefined : texts.autoRunNotAvailable,
        isActive: state.hasActiveAutorun(),
        onChange: switching({ activate: commands.enableAutoRun, deactivate: commands.disableAutoRun }),
      }),
      item({
        id: 'minimize-on-close',
        title: texts.minimizeOnClose,
        hint: texts.minimizeOnCloseHint,
        isActive: state.isMinimizeOnClose,
        onChange: safeAutoOpenWindowsSettingsHandler(commands.setIsMinimizeOnClose),
      }),
    ],
  };
  // Built in a browser too, but left out of the groups there.
  const releases = item({
    id: 'release-notes',
    title: texts.releaseNotesNotificationItem,
    hint: texts.autoOpenReleaseNotesHint,
    isActive: notificationSettings.hasActiveGroup(releaseNotes.groupId),
    onChange: switching(releaseNotes),
  });
  // In a browser this gives two groups, the first with a single row; elsewhere three, the second
  // with two rows. An entry name serves as the row id and as the key into `confirmations`: for
  // `confirmLogout`, the switch reads the category of `confirmations.confirmLogout` and calls
  // activate or deactivate on that same object.
  const groups: SettingsToggleGroupProps[] = [
    ...(isInBrowser ? [] : [startup]),
    {
      id: 'automatic-display',
      title: formatMessage(texts.settingsAutomaticDisplay),
      items: [
        item({
          id: 'invite-or-add-participants',
          title: texts.inviteOrAddParticipantsNotificationItem,
          hint: texts.autoOpenInviteOrAddParticipantsHint,
          isActive: notificationSettings.hasActiveGroup(inviteOrAddParticipants.groupId),
          onChange: switching(inviteOrAddParticipants),
        }),
        ...(isInBrowser ? [] : [releases]),
      ],
    },
    {
      id: 'confirmations',
      title: formatMessage(texts.settingsConfirmations),
      helpLabel: formatMessage(texts.settingsConfirmations),
      description: formatMessage(texts.settingsConfirmationsHint),
      items: confirmationSettingItems.map(({ entry, title, hint }) =>
        item({
          id: entry,
          title,
          hint,
          isActive: notificationSettings.hasActiveItem(confirmations.groupId, confirmations[entry].category),
          onChange: switching(confirmations[entry]),
        }),
      ),
    },
  ];
  return (
    <SettingsScreen title={formatMessage(texts.actionsSettings)} onBack={toAdditionalSettings}>
      <SettingsToggleGroups groups={groups} />
    </SettingsScreen>
  );
});
