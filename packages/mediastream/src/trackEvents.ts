type TrackEventType = keyof MediaStreamTrackEventMap;

/** Listens only to a video track that runs and is enabled. */
export function addEventListenerVideoTrack(track: MediaStreamTrack, type: TrackEventType, handler: () => void): void {
  if (track.kind === 'video' && track.readyState === 'live' && track.enabled) track.addEventListener(type, handler);
}

export function removeEventListenerVideoTrack(
  track: MediaStreamTrack,
  type: TrackEventType,
  handler: () => void,
): void {
  if (track.kind === 'video') track.removeEventListener(type, handler);
}

/**
 * Tells when a stream has ended, also when only its video did: the user may end a shared screen from outside the
 * client. `handler` may be called more than once. Returns the function that removes all listeners.
 */
export function addEventListenerInactiveMediaStream(stream: MediaStream, handler: () => void): () => void {
  const tracks = stream.getTracks();
  stream.addEventListener('inactive', handler);
  for (const track of tracks) addEventListenerVideoTrack(track, 'ended', handler);
  return () => {
    stream.removeEventListener('inactive', handler);
    for (const track of tracks) removeEventListenerVideoTrack(track, 'ended', handler);
  };
}
