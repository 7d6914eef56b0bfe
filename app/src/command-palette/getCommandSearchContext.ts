/*
 * Gathers from the stores and the shell what decides which commands can run and which setting
 * names can be searched. The call and the flags are read at once and kept as plain values, while
 * the route and setting checks read their sources when they are called. A context is thus a
 * snapshot only in part, and a caller that needs the present state has to build a new one.
 */
import type { ShellApi } from '@pelora/shell-bridge';
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';

import type { ConnectionState } from '../connection';
import type { RoomKind } from '../in-call';
import type { MediaDevices } from '../media-devices';
import { type NavigationStore, routes } from '../navigation';

/** All observable. */
export type CommandSources = {
  appSettingsState: { readonly isOnlineMode: boolean; readonly isWorkspaceMode: boolean };
  navigationStore: NavigationStore;
  mediaDevicesStore: MediaDevices;
  userConnectionStateStore: ConnectionState;
  sessionConnectionStateStore: ConnectionState;
  shellApi: Pick<ShellApi, 'isMocked' | 'isAvailableAutoRun' | 'isAvailableAlwaysOnTopInCall' | 'isWindows7'>;
  hasActiveStream: () => boolean;
  hasActiveCallOrStream: () => boolean;
  hasBusyOutgoingCall: () => boolean;
  hasCallInProgress: () => boolean;
  hasInterpretedCall: () => boolean;
  hasAvailableBlurBackgroundMode: () => boolean;
};

export type CommandSearchContext = {
  isSearchAvailable: boolean;
  isBeforeCall: boolean;
  call: RoomKind | undefined;
  isInterpreterCall: boolean;
  isRouteAccessible(id: string): boolean;
  isSettingAvailable(label: MessageDescriptor): boolean;
};

/**
 * Either mode will do, but the device status must also have left 'initial'. Until then
 * resolveCommandRun returns undefined for each id and the list is empty.
 */
export const isCommandSearchAvailable = ({ appSettingsState, mediaDevicesStore }: CommandSources): boolean =>
  (appSettingsState.isOnlineMode || appSettingsState.isWorkspaceMode) &&
  mediaDevicesStore.state.systemDevices.getStatus() !== 'initial';

function isCommandSettingAvailable(sources: CommandSources, label: MessageDescriptor): boolean {
  const { shellApi } = sources;
  const devices = sources.mediaDevicesStore.state.systemDevices;
  // Compares descriptor ids and not texts, so the result does not depend on the language.
  switch (label.id) {
    case texts.echoCancellation.id:
      // The flag alone is not enough: with an empty audioInput list the label is dropped.
      return devices.getAudioInputSettings().isAvailable && devices.getDevices().audioInput.length > 0;
    case texts.noiseSuppression.id:
      return !devices.getUserMediaSettings().isFakeMic;
    case texts.blurBackground.id:
      return devices.getVideoDeviceSettings().isAvailable && sources.hasAvailableBlurBackgroundMode();
    case texts.resolution.id:
    case texts.mirrorView.id:
      return devices.getVideoDeviceSettings().isAvailable;
    case texts.autoRun.id:
      return shellApi.isAvailableAutoRun;
    case texts.minimizeOnClose.id:
    case texts.moveContentVideoToFullPosition.id:
      return !shellApi.isMocked;
    case texts.alwaysOnTopInCall.id:
      return shellApi.isAvailableAlwaysOnTopInCall;
    case texts.autoPictureInPicture.id:
      return !shellApi.isWindows7;
    // A setting without a case counts as available, so one that depends on the platform needs its
    // own case.
    default:
      return true;
  }
}

/**
 * The order settles overlaps: a user call wins over a session, and either wins over a stream.
 */
function findCall(sources: CommandSources): RoomKind | undefined {
  if (sources.userConnectionStateStore.state.hasCallActive()) return 'user';
  if (sources.sessionConnectionStateStore.state.hasCallActive()) return 'session';
  return sources.hasActiveStream() ? 'stream' : undefined;
}

export function getCommandSearchContext(sources: CommandSources): CommandSearchContext {
  const call = findCall(sources);
  return {
    call,
    isSearchAvailable: isCommandSearchAvailable(sources),
    isBeforeCall:
      sources.appSettingsState.isWorkspaceMode &&
      !sources.hasBusyOutgoingCall() &&
      !sources.hasActiveCallOrStream() &&
      !sources.hasCallInProgress(),
    isInterpreterCall: sources.hasInterpretedCall(),
    // A route that the navigation store doesn't know counts as inaccessible. With a mocked shell
    // the launch-and-update page is refused whatever the store says.
    isRouteAccessible: (id) =>
      !(sources.shellApi.isMocked && id === routes.SETTINGS_ADDITIONAL_LAUNCH_AND_UPDATE_ROUTE.id) &&
      (sources.navigationStore.getRouteById(id)?.isAccessible ?? false),
    isSettingAvailable: (label) => isCommandSettingAvailable(sources, label),
  };
}
