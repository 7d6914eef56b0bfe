/**
 * Gives the first video track; a stream without one throws.
 */
export function getSharedVideoTrack(stream: MediaStream): MediaStreamTrack {
  const [track] = stream.getVideoTracks();
  if (!track) throw new Error('The shared stream has no video track');
  return track;
}
