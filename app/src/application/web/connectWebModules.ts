import { noop } from '@pelora/utils';
import { reaction } from 'mobx';

import type { Root } from '../../root';
import { runCallAction } from '../../shared';
import { removeFromAddress, type AddressParameters } from './takeAddress';

/** Ties the modules that only the web kernel has to the root's stores, and offers the conference of the address. */
export function connectWebModules(root: Root, conference: string | undefined): void {
  const { bindings } = root.application;
  const {
    userConnectionStateStore: user,
    sessionConnectionStateStore: session,
    hasAnyCallActive,
    hasAnyPurgatoryRoom,
  } = root;
  const { systemDevices } = root.mediaDevicesStore.state;
  const either = (has: (state: typeof user.state) => boolean) => () => has(user.state) || has(session.state);
  const getWaiting = () => (user.state.hasPurgatoryRoom() ? user : session);

  bindings.connectNetInfo();
  bindings.connectCallFloatActions({
    hasCallActive: hasAnyCallActive,
    hasPurgatoryActive: hasAnyPurgatoryRoom,
    hasRequestedShare: either((state) => state.hasRequestedShare()),
  });
  bindings.connectSettingsSteps({
    variant: 'web',
    hasDeviceTrack: () => systemDevices.getVideoPreview().previewTrack !== undefined,
    hasFailedAvatar: () => systemDevices.getVideoPreview().isAvatarTrackFailed,
    hasFakeMic: () => systemDevices.getUserMediaSettings().isFakeMic,
    hasConnected: either((state) => state.hasConnected()),
    hasCallInProgress: root.hasCallInProgress,
    hasIncomingAvailable: user.state.hasIncomingAvailable,
    hasPurgatoryRoom: hasAnyPurgatoryRoom,
    hasCallActive: hasAnyCallActive,
  });
  bindings.connectPurgatoryAutoConnection({
    // A PIN that was dialled with the number is sent by the call itself, and another server gets none of this page's.
    hasPurgatoryRoom: () =>
      hasAnyPurgatoryRoom() &&
      !root.getDialedPin(getWaiting().state) &&
      getWaiting().state.getSipServerUrl() === root.SERVER_ADDRESS,
    getConference: () => getWaiting().state.getNumber(),
    requestTone: (character) => getWaiting().executableActions.sendDialTone.request(character),
    hasCallActive: hasAnyCallActive,
  });

  // A shutdown comes to it too late, and a page that may come back has none. An effect would have ended before.
  const hangUp = () => {
    for (const { executableActions } of [session, user]) runCallAction(executableActions.hangUp).catch(noop);
  };
  window.addEventListener('pagehide', hangUp);
  root.applicationPage.lifecycle.own(() => window.removeEventListener('pagehide', hangUp));

  const { connectionSettingsStore: settings } = root;
  root.effect(() =>
    reaction(
      () => settings.isExistsCredentialsForAuthorization,
      // Whoever signs in is looking. With the first notice it would be asked in a tab that nobody sees.
      (canSignIn) => void (canSignIn && 'Notification' in window && Notification.requestPermission()),
    ),
  );

  // Not before: what a link sets is stored only with the first change of its record.
  const removeOnceChanged = (name: keyof AddressParameters, read: () => unknown) =>
    root.effect(() => reaction(read, () => removeFromAddress(name)));
  const { appSettingsState } = root;
  removeOnceChanged('displayName', () => settings.displayName);
  removeOnceChanged('isEnabledRemoteControlCamera', () => appSettingsState.isEnabledRemoteControlCamera);
  removeOnceChanged('isEnabledRemoteControlMicrophone', () => appSettingsState.isEnabledRemoteControlMicrophone);

  if (!conference) return;
  root.sessionConnectionDialedSettingsStore.setDialedValue(conference);
  root.navigation.toDialpad();
}
