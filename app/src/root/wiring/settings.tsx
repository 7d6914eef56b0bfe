/*
 * Wires the settings screens to the stores, commands and navigation they need. Each factory
 * returns a late view at once, and the screen's code is imported inside that view's async loader,
 * so the wiring itself does not pull the screens in. What must outlive a single render, such as
 * the language and theme port or the notification lists, is built outside the rendered component
 * and captured by it.
 */
import { createDebugLogger } from '@pelora/features';
import { createNotificationSettingsLists } from '@pelora/notifications';
import { messagesDescriptors } from '@pelora/translations';
import type { ComponentType } from 'react';

import { createThemePort, type InterfaceSettingsCoreApi, type SettingsMenuSlots } from '../../settings';
import { createAsideContentObserver, createLateView } from '../../shared';
import type { Needs } from '../parts';

/**
 * All panels here go through this one import. The module system evaluates the module once, so the
 * later panels get the already loaded one.
 */
const loadScreens = () => import('../../settings/late');

/**
 * The slots come from the caller and are spread before the named props, so a slot with the same
 * name as a navigation prop would lose to it.
 */
export function createSettingsPanel(
  { navigationStore, navigation }: Needs<'navigationStore' | 'navigation'>,
  slots: SettingsMenuSlots,
): ComponentType {
  return createLateView(async () => {
    const { SettingsMenu } = await loadScreens();
    // The observer is created after the import, inside the loader and not in a render, so the
    // panel keeps one component type while it is redrawn.
    return createAsideContentObserver({
      title: messagesDescriptors.settings,
      isIndentationContainer: false,
      onClickClose: navigation.toHome,
      // The navigation methods are passed as bare functions here and in the other panels, so they
      // have to work without their object as `this`.
      Content: () => (
        <SettingsMenu
          {...slots}
          navigationStore={navigationStore}
          toCallSettings={navigation.toSettingsAdditionalCallSettings}
          toNotificationSettings={navigation.toSettingsAdditionalNotification}
          toActionsSettings={navigation.toSettingsAdditionalAutoOpenWindows}
          toInterfaceSettings={navigation.toAdditionalInterfaceSettings}
        />
      ),
    });
  });
}

export function createHotKeysPanel({
  appSettingsState,
  navigation,
}: Needs<'appSettingsState' | 'navigation'>): ComponentType {
  return createLateView(async () => {
    const { HotKeys } = await loadScreens();
    return () => <HotKeys appSettingsState={appSettingsState} toSettings={navigation.toSettings} />;
  });
}

/**
 * The screen gets a narrow port instead of the stores: it reads and sets the language through two
 * functions and does not see the application object.
 */
export function createInterfaceSettingsPanel({
  application,
  appSettingsState,
  appSettingsCommands,
  intlStore,
  navigation,
}: Needs<'application' | 'appSettingsState' | 'appSettingsCommands' | 'intlStore' | 'navigation'>): ComponentType {
  const logError = createDebugLogger('InterfaceSettingsAside').resolveDebugByMessage('error');
  const coreApi: InterfaceSettingsCoreApi = {
    language: {
      // Read through the store on each call. A locale copied here would stay at the value it had
      // when the panel was wired.
      getLocale: () => intlStore.locale,
      // The command is asynchronous but the port returns nothing, so the screen does not wait for
      // it. A rejection ends in the debug log; without the catch it would become an unhandled one,
      // and the screen is not told in either case.
      setLocale: (locale) => void application.commands.intl.setLocale(locale).catch(logError),
    },
    theme: createThemePort(appSettingsState, appSettingsCommands),
    onDone: navigation.toAdditionalSettings,
    onGoBack: navigation.toAdditionalSettings,
  };
  // The port above is made once per panel, so the screen gets the same `coreApi` object on each
  // render.
  return createLateView(async () => {
    const { InterfaceSettingsAside } = await loadScreens();
    return () => <InterfaceSettingsAside coreApi={coreApi} />;
  });
}

/**
 * The uploader is handed in as a finished element, so the form needs to know nothing of the media
 * devices, the notificator or the orchestrator that the uploader works with.
 */
export function createUserSettingsForm(
  parts: Needs<
    'actionsOrchestrator' | 'getOwnName' | 'mediaDevicesStore' | 'navigation' | 'navigationStore' | 'notificator'
  >,
): ComponentType {
  return createLateView(async () => {
    const { AvatarUploaderView, UserSettingsForm } = await loadScreens();
    return () => (
      <UserSettingsForm
        getOwnName={parts.getOwnName}
        navigationStore={parts.navigationStore}
        toEditDisplayNameUserSettings={parts.navigation.toEditDisplayNameUserSettings}
        avatarUploader={
          <AvatarUploaderView
            fit
            store={parts.mediaDevicesStore}
            errorSizeRestrictions={parts.notificator.others.errors.errorSizeRestrictions}
            actionsOrchestrator={parts.actionsOrchestrator}
          />
        }
      />
    );
  });
}

export function createDisplayNamePanel({
  connectionSettingsStore,
  getOwnName,
  navigation,
}: Needs<'connectionSettingsStore' | 'getOwnName' | 'navigation'>): ComponentType {
  return createLateView(async () => {
    const { AsideContentEditDisplayName } = await loadScreens();
    return () => (
      <AsideContentEditDisplayName
        connectionSettingsStore={connectionSettingsStore}
        getOwnName={getOwnName}
        toSettingsUser={navigation.toSettingsUser}
      />
    );
  });
}

type AppSettingsNeeds = 'appSettingsState' | 'appSettingsCommands' | 'navigation';

/**
 * The props shared by several additional settings screens. Called during the render, it makes a
 * new object each time, but the values in it are the same references, so spreading it does not by
 * itself change a prop.
 */
const additionalSettingsProps = ({ appSettingsState, appSettingsCommands, navigation }: Needs<AppSettingsNeeds>) => ({
  appSettingsState,
  appSettingsCommands,
  toAdditionalSettings: navigation.toAdditionalSettings,
});

/**
 * The shell's abilities become plain flags, read when the panel renders. With a mocked shell
 * moving content is unavailable, and on Windows 7 automatic picture-in-picture is.
 * `hasCallInProgress` stays a function, so the screen can ask it again as calls come and go.
 */
export function createCallSettingsPanel(
  parts: Needs<AppSettingsNeeds | 'actionsOrchestrator' | 'hardwareNotification' | 'hasCallInProgress' | 'shellApi'>,
): ComponentType {
  return createLateView(async () => {
    const { AdditionalCallSettingsAside } = await loadScreens();
    return () => (
      <AdditionalCallSettingsAside
        {...additionalSettingsProps(parts)}
        hardwareNotification={parts.hardwareNotification}
        actionsOrchestrator={parts.actionsOrchestrator}
        hasCallInProgress={parts.hasCallInProgress}
        isAvailableAlwaysOnTopInCall={parts.shellApi.isAvailableAlwaysOnTopInCall}
        isAvailableMovingContent={!parts.shellApi.isMocked}
        isAvailableAutoPictureInPicture={!parts.shellApi.isWindows7}
      />
    );
  });
}

/**
 * This screen leads back to the device settings and not to the additional ones, which is why it
 * does not use the shared props.
 */
export function createRemoteControlPanel({
  appSettingsState,
  appSettingsCommands,
  navigation,
}: Needs<AppSettingsNeeds>): ComponentType {
  return createLateView(async () => {
    const { RemoteControlSettingsAside } = await loadScreens();
    return () => (
      <RemoteControlSettingsAside
        appSettingsState={appSettingsState}
        appSettingsCommands={appSettingsCommands}
        toSettingsDevices={navigation.toSettingsDevices}
      />
    );
  });
}

export function createLaunchSettingsPanel(parts: Needs<AppSettingsNeeds | 'shellApi'>): ComponentType {
  return createLateView(async () => {
    const { LaunchUpdateAdditionalSettingsAside } = await loadScreens();
    return () => (
      <LaunchUpdateAdditionalSettingsAside
        {...additionalSettingsProps(parts)}
        isAvailableAutoRun={parts.shellApi.isAvailableAutoRun}
      />
    );
  });
}

/**
 * The screen collects auto-open settings from several owners: the notifications store for the
 * groups, and the notificator for invitations, release notes and confirmations.
 */
export function createAutoOpenSettingsPanel(
  parts: Needs<AppSettingsNeeds | 'notificationsStore' | 'notificator' | 'shellApi'>,
): ComponentType {
  const { notificator } = parts;
  return createLateView(async () => {
    const { AutoOpenWindowsSettingsAside } = await loadScreens();
    // `isMocked` is compared with true, so the prop is a real boolean: an undefined value gives
    // false and the screen treats the shell as a desktop one.
    return () => (
      <AutoOpenWindowsSettingsAside
        {...additionalSettingsProps(parts)}
        notificationSettings={parts.notificationsStore}
        inviteOrAddParticipants={notificator.inviteOrAddParticipants.autoOpenWindows}
        releaseNotes={notificator.releaseNotes.autoOpenWindows}
        confirmations={notificator.confirms}
        isAvailableAutoRun={parts.shellApi.isAvailableAutoRun}
        isInBrowser={parts.shellApi.isMocked === true}
      />
    );
  });
}

export function createNotificationSettingsPanel({
  application,
  navigation,
  notificationsStore,
}: Needs<'application' | 'navigation' | 'notificationsStore'>): ComponentType {
  // Both commands are taken off their object and later called on their own, so they must not
  // depend on `this`.
  const { toggleGroup, toggleGroups } = application.commands.notifications;
  // Not the notificator's lists: they refuse to answer from the first moment of a shutdown, while the screen is still drawn.
  const lists = createNotificationSettingsLists({
    settings: notificationsStore,
    hasActiveGroups: notificationsStore.hasActiveGroups,
    toggleGroup,
    toggleGroups,
  });
  // The lists are built before the loader, once per panel, so redrawing the screen does not create
  // new ones.
  return createLateView(async () => {
    const { NotificationSettingsAside } = await loadScreens();
    return () => <NotificationSettingsAside lists={lists} toAdditionalSettings={navigation.toAdditionalSettings} />;
  });
}
