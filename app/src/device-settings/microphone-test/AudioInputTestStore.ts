/*
 * Builds the store behind one microphone test panel. Reactions watch the core API and write
 * volume, test state, availability and preview track into the model, from which the public getters
 * read. Commands go the other way, straight to the core API with the instance's `owner`, and their
 * outcome returns through the reactions.
 */
import { actionOf, reactionOf, Store, watchReaction } from '@pelora/framework';

import { followPreviewCopy } from '../audio/followPreviewCopy';
import { toPlaybackVolume } from '../audio/toPlaybackVolume';
import type { AudioInputTestCoreApi } from './AudioInputTestCoreApi';
import { type AudioInputTestInstance, AudioInputTestModel } from './AudioInputTestModel';

type Context = { instance: AudioInputTestInstance; dependencies: { coreApi: AudioInputTestCoreApi } };

export type AudioInputTestStore = ReturnType<typeof createAudioInputTestStore>;

const isAvailable = ({ dependencies }: Context) => dependencies.coreApi.getIsAvailable();

/**
 * The order of the checks matters: a recording may exist while it is playing, and asking for it
 * first would start playback again instead of stopping it. So a preparing or active test is
 * stopped, otherwise an existing recording is played, and with neither a new recording starts.
 */
const ToggleAudioInputTestAction = actionOf<Context>(({ instance, dependencies: { coreApi } }) => {
  const { owner, volume } = instance;
  if (instance.isActive || instance.isPreparing) coreApi.stopAudioInputTest(owner);
  else if (instance.hasRecording) coreApi.playAudioInputTest({ owner, volume });
  else coreApi.startAudioInputTest({ owner, getIsAvailable: coreApi.getIsAvailable });
}, isAvailable);

/**
 * Fires at once, so that the present volume replaces the model's initial 1 without waiting for a
 * first change.
 */
const volumeFollower = reactionOf(({ instance, dependencies: { coreApi } }: Context) =>
  watchReaction(
    () => toPlaybackVolume(coreApi.getVolume()),
    (volume) => {
      instance.setVolume(volume);
      coreApi.setAudioInputTestVolume({ owner: instance.owner, volume });
    },
    { fireImmediately: true },
  ),
);

const stateFollower = reactionOf(({ instance, dependencies: { coreApi } }: Context) => {
  const stopFollowing = watchReaction(
    () => ({ test: coreApi.getAudioInputTest(), canTest: coreApi.getIsAvailable() }),
    ({ test, canTest }) => {
      instance.audioInputTest.synchronize(test);
      instance.setIsAvailable(canTest);
    },
    { fireImmediately: true },
  );
  // Following ends before the cancel, so whatever the cancel changes is no longer written into the
  // model of a store that is ending.
  return () => {
    stopFollowing();
    coreApi.cancelAudioInputTest(instance.owner);
  };
});

/** The live level is shown only while there is nothing else to show. */
const AudioInputTestPreviewReaction = reactionOf(({ instance, dependencies: { coreApi } }: Context) => {
  // `hasRecording` counts too: in 'ready' the test is neither preparing nor active, yet the live
  // track stays away until the recording is gone.
  const isBusy = () => instance.isPreparing || instance.isActive || instance.hasRecording;
  const getTrack = () => (isBusy() ? undefined : coreApi.getAudioInputPreview().track);
  return followPreviewCopy(coreApi, getTrack, instance.setPreviewTrack);
});

/** One panel's run of the microphone test. Its end discards the recording. */
export function createAudioInputTestStore(dependencies: Context['dependencies']) {
  return new Store(() => AudioInputTestModel.create(), {
    dependencies,
    executableActionFactories: {
      toggleAudioInputTest: ToggleAudioInputTestAction,
      seek: actionOf(
        ({ instance: { owner }, dependencies: { coreApi } }: Context, positionMs: number) =>
          coreApi.seekAudioInputTest({ owner, positionMs }),
        isAvailable,
      ),
      cancel: actionOf<Context>(({ instance, dependencies: { coreApi } }) =>
        coreApi.cancelAudioInputTest(instance.owner),
      ),
    },
    reactions: [volumeFollower, stateFollower, AudioInputTestPreviewReaction],
    // Hands out functions rather than values, so each call reads the model at that moment and an
    // observer that calls them follows later changes.
    instanceToPublicAPI: (instance) => ({
      getTrack: () => instance.previewTrack,
      getOwner: () => instance.owner,
      getVolume: () => instance.volume,
      getAudioInputTest: () => instance.audioInputTest.state,
      hasAvailable: () => instance.isAvailable,
      hasActive: () => instance.isActive,
      hasPreparing: () => instance.isPreparing,
      hasRecordingInProgress: () => instance.isRecording,
      hasPlaying: () => instance.isPlaying,
      hasRecording: () => instance.hasRecording,
    }),
  }).getPublicAPI();
}
