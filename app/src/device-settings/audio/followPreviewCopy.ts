import { watchReaction } from '@pelora/framework';

import type { MediaOwner } from '../../media-devices';

export type MicrophonePreview = {
  acquireAudioInputPreview(owner: MediaOwner): void;
  releaseAudioInputPreview(owner: MediaOwner): void;
};

/**
 * Holds the microphone's preview and hands out a copy of each track that `getTrack` gives. The copy is enabled, so it
 * has sound while the user is muted, and stopping it leaves the track's other owners alone. Returns the end of it.
 */
export function followPreviewCopy(
  preview: MicrophonePreview,
  getTrack: () => MediaStreamTrack | undefined,
  onCopy: (copy: MediaStreamTrack | undefined) => void,
): () => void {
  const owner = {};
  let copy: MediaStreamTrack | undefined;
  const replace = (track: MediaStreamTrack | undefined) => {
    copy?.stop();
    copy = track?.clone();
    if (copy) copy.enabled = true;
    onCopy(copy);
  };

  preview.acquireAudioInputPreview(owner);
  const stopFollowing = watchReaction(getTrack, replace, { fireImmediately: true });
  return () => {
    stopFollowing();
    replace(undefined);
    preview.releaseAudioInputPreview(owner);
  };
}
