import { CancelableUserMediaRequester, stopTrack } from '@pelora/mediastream';

import { createFakeAudioError, FAKE_AUDIO_IN_DEVICE_ID } from './fakeDevices';
import { requesterLogger } from './logger';
import { createTrackStep, takeLiveTrack } from './trackStep';

const log = requesterLogger.extend('resolveRequestAudioTrack');

export type AudioTrackRequest = {
  /** The microphone track held now. */
  track?: MediaStreamTrack;
  audioInputDeviceId: string;
  echoCancellation: boolean;
  sampleRate?: number;
};

export type AudioTrackResult = {
  resultAudioTrack: MediaStreamTrack;
  /** It is another track than the one held before. */
  isChangedAudioTrack: boolean;
  /** The microphone was opened anew. */
  isChangedAny: boolean;
};

/** Opens a microphone, or keeps the held track when it is the right one. One request at a time, the newest wins. */
export function resolveRequestAudioTrack() {
  const requester = new CancelableUserMediaRequester();
  /** The last track opened here, with what it was asked for. A cancelled request leaves no trace in it. */
  let opened: AudioTrackRequest | undefined;

  const openStep = createTrackStep<AudioTrackRequest>(
    'cancelableProcessRequestAudioTrack',
    async (request, checkCancellation) => {
      const { track, audioInputDeviceId, echoCancellation, sampleRate } = request;
      requester.cancelRequest();
      if (track) await stopTrack(track);
      if (audioInputDeviceId === FAKE_AUDIO_IN_DEVICE_ID) throw createFakeAudioError();
      checkCancellation();
      const constraintOptions = { audioDeviceId: audioInputDeviceId, echoCancellation, sampleRate, video: false };
      const openedTrack = await requester.requestAudioTrack({ constraintOptions });
      opened = { ...request, track: openedTrack };
      return openedTrack;
    },
  );

  return {
    /** The fake microphone stops the held track and fails with the fake-audio error. */
    async nativeRequestAudioTrack(parameters: AudioTrackRequest): Promise<AudioTrackResult> {
      const request = { ...parameters, track: takeLiveTrack(parameters.track) };
      const known = request.track === opened?.track ? opened : undefined;
      const state = {
        ...request,
        audioInputDeviceIdChanged: request.audioInputDeviceId !== known?.audioInputDeviceId,
        echoCancellationChanged: request.echoCancellation !== known?.echoCancellation,
      };
      const canProcess =
        request.audioInputDeviceId !== '' &&
        (!request.track || state.audioInputDeviceIdChanged || state.echoCancellationChanged);
      log('run canProcessRequestAudioTrack,', canProcess);

      if (!canProcess) {
        if (request.track) return { resultAudioTrack: request.track, isChangedAudioTrack: false, isChangedAny: false };
        throw new Error(
          `audioTrack request not possible: canProcessRequestAudioTrack ${canProcess}, ${JSON.stringify(state)}`,
        );
      }
      const resultAudioTrack = await openStep.request(request);
      const isChangedAudioTrack = resultAudioTrack !== parameters.track;
      log('isChangedAudioTrack', isChangedAudioTrack);
      return { resultAudioTrack, isChangedAudioTrack, isChangedAny: true };
    },

    cancelNativeRequestAudioTrack(): void {
      openStep.cancelRequest();
      requester.cancelRequest();
    },
  };
}
