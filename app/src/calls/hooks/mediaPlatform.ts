/*
 * Builds the object through which a connection reaches the desktop: window, tray icon, notices and
 * ringtone. A session connection gets only the shared part, any other kind also what an incoming
 * or missed call needs. Settings, profile and devices are read through functions at the time of
 * use, so a change counts without building the platform again. A missed call's number goes out
 * with its server and, on a click, comes back through callWhenConnected to `callBack`.
 */
import { createDebugLogger } from '@pelora/features';
import type { ShellApi } from '@pelora/shell-bridge';
import { messagesDescriptors } from '@pelora/translations';

import type { ConnectionKind, MediaPlatform } from '../../connection';
import type { MediaDevices } from '../../media-devices';
import type { Notificator } from '../../shared';
import type { UserProfile } from '../../user-profile';
import ringtoneUrl from './ringtone.wav?url'; // our own tune: scripts/makeRingtone.mjs

export type MediaPlatformPorts = {
  shellApi: ShellApi;
  notificator: Notificator;
  profileStore: UserProfile;
  mediaDevicesStore: MediaDevices;
  appState: { readonly isVisible: boolean };
  appSettingsState: { readonly isAutoAnswer: boolean; readonly isPlayRingtoneOnIncomingCall: boolean };
  getCallerData: () => { userName: string; numberToCall?: string };
  getServerUrl: () => string | undefined;
  hasIncomingAvailable: () => boolean;
  hasCallInProgress: () => boolean;
  callWhenConnected: (number: string, call: () => Promise<void>) => Promise<void>;
  callBackMissedCall: (number: string) => Promise<void>;
  callToServerByNumberWithConditionalConfirm: (number: string) => Promise<void>;
};

const debug = createDebugLogger('new: MediaPlatform');

/** What a connection does to the desktop. Only the user's can be called, so only that one rings. */
export function createMediaPlatform(kind: ConnectionKind, ports: MediaPlatformPorts): MediaPlatform {
  const { shellApi } = ports;
  // Takes no arguments, so whatever a caller passes never reaches the shell; the incoming notice
  // has its own variant that hands options on.
  const showWindow = () => shellApi.sendShowWindow();
  const common: MediaPlatform = {
    callStatusIpc: { sendCallStatus: (status) => shellApi.sendCallStatus(status) },
    trayIcon: { sendChangeTrayIcon: (state) => shellApi.sendChangeTrayIcon(state) },
    showWindow: { showWindow },
  };
  if (kind === 'session') return common;

  const { appSettingsState, getCallerData } = ports;
  // Reads the store anew each time; keeping the data itself could leave the interpreter checks
  // with an old profile.
  const getProfile = () => ports.profileStore.state.data;
  const callErrors = ports.notificator.call.errors;
  // The notice may be clicked long after, with the computer just awake, or when another call is up: a second one beside it
  // could never be hung up.
  const callBack = (number: string) =>
    ports.hasCallInProgress()
      ? ports.callToServerByNumberWithConditionalConfirm(number)
      : ports.callBackMissedCall(number);
  return {
    ...common,
    incomingNotification: {
      getCallerName: () => getCallerData().userName,
      sendIncomingCallNotification: (userName) =>
        shellApi.sendSystemNotify(messagesDescriptors.incomingCallFrom, { values: { userName } }),
      // Must name the same descriptor as the sending above, as nothing else here tells the shell
      // which notice to take back.
      withdrawIncomingCallNotification: () => shellApi.withdrawSystemNotify(messagesDescriptors.incomingCallFrom),
      showWindow: (options) => shellApi.sendShowWindow(options),
    },
    missedNotification: {
      // Without its server, the number of a gateway would be dialled as a server's address.
      getCallerData() {
        const { userName, numberToCall } = getCallerData();
        return {
          userName,
          numberToCall: numberToCall && [numberToCall, ports.getServerUrl()].filter(Boolean).join('@'),
        };
      },
      sendMissedCallNotification: (userName) =>
        shellApi.sendSystemNotify(messagesDescriptors.newIncomingMissedCallFrom, {
          values: { userName },
          button: messagesDescriptors.call,
        }),
      // `callBack` runs only after any wait for the connection, so it judges whether a call is in
      // progress at that moment and not at the click. A wait that is given up ends in the log.
      callToServerByNumber: (number) =>
        ports
          .callWhenConnected(number, () => callBack(number))
          .catch(debug.resolveDebugByMessage('callToServerByNumber failed')),
    },
    interpreterError: {
      isInterpreter: () => getProfile().isInterpreter,
      hasAvailableChannels: () => getProfile().channelsSettings.isAvailable,
      // Compared with undefined and not by truthiness, so a channel of 0 would count as one.
      hasPrivateAudioChannel: () => getProfile().privateAudioChannel !== undefined,
      hideCallErrors: () => void callErrors.hideAll(),
      showInterpreterMustBeParticipant: () => void callErrors.interpreterMustBeAParticipantOfTheConference.show(),
    },
    restoreWindow: {
      // Both must hold: a call that is answered by itself while the window is out of sight.
      hasAutoAnswerAndNotVisible: () => appSettingsState.isAutoAnswer && !ports.appState.isVisible,
      showWindow,
    },
    ringtone: {
      url: ringtoneUrl,
      // Asked for at each use, so a newly chosen output device is found without a new platform.
      getAudioOutputDeviceId: () =>
        ports.mediaDevicesStore.state.systemDevices.getSelections().audioOutput.currentDeviceId,
      hasActiveIncomingDialog: ports.hasIncomingAvailable,
      hasPlayRingtoneOnIncomingCall: () => appSettingsState.isPlayRingtoneOnIncomingCall,
      onError: debug.resolveDebugByMessage('ringtone failed'),
    },
  };
}
