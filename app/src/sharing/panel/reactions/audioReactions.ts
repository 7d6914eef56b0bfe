/*
 * Keeps the sound settings of a share in step with the environment, the chosen source and the
 * microphone. Each reaction watches state and either writes it to a model or holds an effect, such
 * as silenced conference audio or a notification, for as long as its condition lasts.
 */
import { watchReaction } from '@pelora/framework';
import { noop } from '@pelora/utils';

import { keepWhile } from '../../keepWhile';
import { AT_START, defineReaction } from './defineReaction';

export const SyncCaptureAudioSupport = defineReaction(({ instance: { environment, shareSettings } }) =>
  watchReaction(environment.hasSupportedAudioCapture, (is) => shareSettings.setCaptureAudioEnabled(is), AT_START),
);

export const ResetCaptureAudioOnDesktopSources = defineReaction(({ instance, services: { shareAudio } }) =>
  watchReaction(
    instance.hasActiveDesktopSources,
    (isActive, wasActive = false) => {
      // There is no previous value on the first run, so it counts as inactive: a start without
      // active desktop sources changes nothing.
      if (isActive === wasActive || instance.environment.hasNotSupportedAudioCapture()) return;
      if (isActive) shareAudio.disableCaptureAudio();
      else shareAudio.enableCaptureAudio();
    },
    AT_START,
  ),
);

/** The others would hear themselves in the system's sound. */
export const MuteConferenceAudioOnShareAudio = defineReaction(({ instance, dependencies: { coreApi } }) =>
  keepWhile(
    () =>
      instance.shareSession.isSharingScreenOrWindow
        ? instance.environment.hasSupportedAudioCapture() &&
          coreApi.hasEnabledCaptureAudio() &&
          coreApi.hasPendingOrCapturedShareAudio()
        : instance.hasRequiredConferenceAudioMute(),
    () => {
      coreApi.disableConferenceAudio();
      return coreApi.enableConferenceAudio;
    },
  ),
);

export const SyncShareAudioTrackActive = defineReaction(({ instance: { shareSession }, dependencies: { coreApi } }) => {
  // The subscription is for changes, so the present state is copied first.
  shareSession.setShareAudioTrackActive(coreApi.hasActiveShareAudioTrack());
  return coreApi.onChangeShareAudioTrackActive(shareSession.setShareAudioTrackActive) ?? noop;
});

export const NotifyMutedShareAudio = defineReaction(({ instance: { shareSession }, dependencies: { coreApi } }) => {
  // A mute by the server counts by itself; one by the client counts only in duplex sending mode.
  // Muted by the client without duplex gives false.
  const hasMutedMicrophone = () => {
    const { isMutedAudioByServer, isMutedAudioByClient } = coreApi.getUserMediaSettings();
    return isMutedAudioByServer || (isMutedAudioByClient && coreApi.hasDuplexSendingMediaMode());
  };
  return keepWhile(
    () => shareSession.isShareAudioTrackActive && hasMutedMicrophone(),
    () => {
      coreApi.showMutedShareAudioNotification();
      return coreApi.hideMutedShareAudioNotification;
    },
  );
});
