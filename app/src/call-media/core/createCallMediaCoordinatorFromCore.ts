/*
 * Turns the page's stores into the ports that createCallMediaCoordinator takes. Inputs that fit as
 * they are pass through unchanged in given; the others are wrapped in small functions. Those for
 * the settings read their store when they are called, so a changed setting counts from the next
 * time one is asked. An optional store that is left out leaves its port undefined, which switches
 * the feature off.
 */
import type { KeyboardActionsOrchestrator } from '@pelora/sdk';

import type { MediaDevices } from '../../media-devices';
import type { Notificator } from '../../shared';
import type { CallMediaCoordinator } from '../contracts';
import type { CallMediaBinding, IncomingCallPort, ProfilePort } from '../ports';
import { createCallMediaCoordinator } from '../store/createCallMediaCoordinator';
import { createMediaSessionAdapter } from './createMediaSessionAdapter';
import { createCameraPermissionNotifications, createSecondCameraNotifications } from './notifications';

export type CallMediaInputs = {
  mediaDevicesStore: MediaDevices;
  bindings: readonly CallMediaBinding[];
  /** One whose commands needn't be awaited. */
  notificator: Notificator;
  incomingCall?: IncomingCallPort;
  cancelGroupCall?(): void;
  autoAnswerSettingsStore?: { isAutoMute: boolean; isAutoFullscreenMode: boolean };
  profile?: ProfilePort;
  /**
   * Without it neither Space nor Alt+A is bound.
   */
  actionsOrchestrator?: KeyboardActionsOrchestrator;
  isAutoShareSecondCamera?: boolean;
  screenFull?: { activate(): void };
  secondStreamPresentationSettingsStore?: { isPresentationSecondStreamCall: boolean };
};

/** Makes the coordinator's ports of the page's stores. */
export function createCallMediaCoordinatorFromCore({
  notificator,
  autoAnswerSettingsStore: autoAnswerSettings,
  secondStreamPresentationSettingsStore: presentationSettings,
  actionsOrchestrator,
  screenFull,
  ...given
}: CallMediaInputs): CallMediaCoordinator {
  // Taken from the same store that the coordinator gets, so the shortcuts and the automatic mute
  // act on its media.
  const mediaActions = given.mediaDevicesStore.executableActions;
  const muteMic = () => mediaActions.muteAudioFromUser.execute();
  const unmuteMic = () => mediaActions.unmuteAudioFromClient.execute();
  return createCallMediaCoordinator({
    coreApi: {
      ...given,
      keyboardShortcuts: actionsOrchestrator && { actionsOrchestrator, muteMic, unmuteMic },
      mediaSession: createMediaSessionAdapter(),
      secondCameraNotifications: createSecondCameraNotifications(notificator),
      cameraPermissionNotifications: createCameraPermissionNotifications(notificator),
      autoAnswer: autoAnswerSettings && {
        // The two settings are independent: with isAutoMute true and isAutoFullscreenMode false
        // the microphone is muted and the screen stays as it is.
        onAnswered: () => {
          if (autoAnswerSettings.isAutoMute) mediaActions.muteAudioAutomatically.execute();
          if (autoAnswerSettings.isAutoFullscreenMode) screenFull?.activate();
        },
      },
      secondStreamPresentation: presentationSettings && {
        hasPresentationSecondStreamCall: () => presentationSettings.isPresentationSecondStreamCall,
        showShareNotAvailable: () => void notificator.screenShare.errors.shareNotAvailable.show(),
      },
    },
  });
}
