/*
 * Turns the actions and state of the media devices store into the plain functions by which a
 * connection asks for its local stream, reads the self view and mutes or unmutes. Most members
 * wrap one action of the store, and a few read its state at the time of the call. Stream requests
 * and cancellations go to one action and carry the same owner.
 */
import type { ExecutableAction } from '@pelora/framework';

import type { LocalMediaMute, MediaDevices } from '../../media-devices';
import type { UserMediaPort } from '../ports';

/** One connection's way to the local media. Its stream is its own: no other connection's request cancels it. */
export function createUserMediaPort({ state, executableActions: actions }: MediaDevices): UserMediaPort {
  // Made once per port, so a cancellation names the very object its request was made with.
  const owner = { kind: 'media-stream-for-call' };
  const getSettings = () => state.systemDevices.getUserMediaSettings();
  const run = (action: ExecutableAction) => () => action.execute();
  // The flag is read when the returned function runs, so a change of control after the port was
  // made still counts.
  const runIfServerControl = (action: ExecutableAction) => () => {
    if (getSettings().isServerControl) action.execute();
  };
  const setMute = (mute: LocalMediaMute) => () => actions.setLocalMediaMute.execute(mute);

  return {
    mediaStreamForCallRequester: {
      request: (context) =>
        new Promise((resolve, reject) => {
          // The action reports through callbacks. A cancelled or invalid request rejects too, as
          // otherwise whoever awaits the stream would wait for ever.
          actions.requestMediaStreamForCall.execute(
            { ...context, owner },
            {
              onSuccess: resolve,
              onError: reject,
              onCanceled: reject,
              onValidationError: () => reject(new Error('Media stream for call request is not available')),
            },
          );
        }),
      cancelRequest: (parameters) => actions.requestMediaStreamForCall.cancel({ ...parameters, owner }),
    },
    getVideoTrackForCall: () => state.systemDevices.getSelfView().videoTrack,
    getMediaState() {
      // Picks just these three, so callers don't come to depend on the rest of the settings.
      const { isFakeMic, isMutedAudio, isMutedVideo } = getSettings();
      return { isFakeMic, isMutedAudio, isMutedVideo };
    },
    useRealMic: run(actions.selectRealMic),
    muteAudioFromUser: setMute({ device: 'microphone', isMuted: true }),
    unmuteAudioFromClient: setMute({ device: 'microphone', isMuted: false }),
    muteVideoFromUser: setMute({ device: 'camera', isMuted: true }),
    unmuteVideoFromClient: setMute({ device: 'camera', isMuted: false }),
    muteAudioFromServer: run(actions.muteAudioFromServer),
    unmuteAudioFromServer: run(actions.unmuteAudioFromServer),
    muteVideoFromServer: run(actions.muteVideoFromServer),
    unmuteVideoFromServer: run(actions.unmuteVideoFromServer),
    muteAudioByServerIfServerControl: runIfServerControl(actions.muteAudioFromServer),
    unmuteAudioByServerIfServerControl: runIfServerControl(actions.unmuteAudioFromServer),
    muteVideoByServerIfServerControl: runIfServerControl(actions.muteVideoFromServer),
    unmuteVideoByServerIfServerControl: runIfServerControl(actions.unmuteVideoFromServer),
    setServerControl: run(actions.setServerControl),
    unsetServerControl: run(actions.unsetServerControl),
    blockVideoByServer: run(actions.blockVideoByServer),
    unblockVideoByServer: run(actions.unblockVideoByServer),
    startRequestStatusPermission: run(actions.startRequestStatusPermission),
    stopRequestStatusPermission: run(actions.stopRequestStatusPermission),
  };
}
