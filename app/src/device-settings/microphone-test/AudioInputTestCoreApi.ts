/*
 * Wraps the microphone test and preview of a media devices store in one flat object of functions,
 * so that its user need not know how the store is divided into state and actions. The readers look
 * up the state at each call, and the rest forward their argument to an action and return its
 * result. Volume and availability are supplied by the caller.
 */
import type { MediaDevices, MediaOwner } from '../../media-devices';

type Surroundings = {
  /** From 0 to 100. */
  getVolume: () => number;
  getIsAvailable: () => boolean;
};
type OwnedVolume = { owner: MediaOwner; volume: number };

/**
 * Derived from the factory, so a function added there appears in the type by itself.
 */
export type AudioInputTestCoreApi = ReturnType<typeof createAudioInputTestCoreApi>;

export function createAudioInputTestCoreApi({ state, executableActions: actions }: MediaDevices, given: Surroundings) {
  return {
    ...given,
    getAudioInputTest: () => state.systemDevices.getAudioInputTest(),
    getAudioInputPreview: () => state.systemDevices.getAudioInputPreview(),
    acquireAudioInputPreview: (owner: MediaOwner) => actions.acquireAudioInputPreview.execute(owner),
    releaseAudioInputPreview: (owner: MediaOwner) => actions.releaseAudioInputPreview.execute(owner),
    // The availability check comes with the run and is separate from the one given to the factory.
    startAudioInputTest: (run: { owner: MediaOwner; getIsAvailable: () => boolean }) =>
      actions.startAudioInputTest.execute(run),
    stopAudioInputTest: (owner: MediaOwner) => actions.stopAudioInputTest.execute(owner),
    playAudioInputTest: (playback: OwnedVolume) => actions.playAudioInputTest.execute(playback),
    seekAudioInputTest: (position: { owner: MediaOwner; positionMs: number }) =>
      actions.seekAudioInputTest.execute(position),
    cancelAudioInputTest: (owner: MediaOwner) => actions.cancelAudioInputTest.execute(owner),
    setAudioInputTestVolume: (playback: OwnedVolume) => actions.setAudioInputTestVolume.execute(playback),
  };
}
