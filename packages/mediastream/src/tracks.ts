import { repeatCalls } from '@pelora/async';

/** Fulfils when the track has ended. Some devices need to be told more than once. */
export async function stopTrack(track: MediaStreamTrack): Promise<void> {
  await repeatCalls(() => track.stop(), { isComplete: () => track.readyState === 'ended' });
}

export async function stopStreamTracks(stream: MediaStream): Promise<void> {
  await Promise.all(stream.getTracks().map(stopTrack));
}

export function getFirstVideoTrack(stream: MediaStream): MediaStreamTrack | undefined {
  return stream.getVideoTracks()[0];
}

export function hasAudioTracks(stream: MediaStream): boolean {
  return stream.getAudioTracks().length > 0;
}

export function hasNotLiveTrack(tracks: readonly MediaStreamTrack[]): boolean {
  return tracks.some(({ readyState }) => readyState !== 'live');
}

const streamsOfTracks = new WeakMap<MediaStreamTrack, MediaStream>();

/** A stream of that one track. It is always the same one, so a player that is given it again plays on. */
export function trackToMediaStream(track: MediaStreamTrack): MediaStream {
  const stream = streamsOfTracks.get(track) ?? new MediaStream([track]);
  streamsOfTracks.set(track, stream);
  return stream;
}
