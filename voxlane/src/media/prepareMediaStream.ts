export type PrepareOptions = {
  directionAudio?: RTCRtpTransceiverDirection;
  directionVideo?: RTCRtpTransceiverDirection;
  /** "none" leaves the tracks as they are. */
  contentHint?: string;
};

/** The part of the stream that is sent, as a stream of its own. Nothing when nothing is sent. */
export function prepareMediaStream(
  stream: MediaStream | undefined,
  { directionAudio, directionVideo, contentHint }: PrepareOptions = {},
): MediaStream | undefined {
  if (!stream || (directionAudio === 'recvonly' && directionVideo === 'recvonly')) return undefined;
  const audioTracks = directionAudio === 'recvonly' ? [] : stream.getAudioTracks();
  const videoTracks = directionVideo === 'recvonly' ? [] : stream.getVideoTracks();
  for (const track of videoTracks) setContentHint(track, contentHint);
  const prepared = new MediaStream([...audioTracks, ...videoTracks]);
  const getTracks = prepared.getTracks.bind(prepared);
  // Browsers list the tracks as they please, and the offer's sections follow the list.
  prepared.getTracks = () => getTracks().toSorted((a, b) => a.kind.localeCompare(b.kind));
  return prepared;
}

/** For a stream that is no longer needed: a track that lives on would keep it, and with it all its other tracks. */
export function emptyMediaStream(stream: MediaStream | undefined): void {
  for (const track of stream?.getTracks() ?? []) stream?.removeTrack(track);
}

export function setContentHint(track: MediaStreamTrack, contentHint: string | undefined): void {
  if (contentHint === undefined || contentHint === 'none') return;
  if ('contentHint' in track && track.contentHint !== contentHint) track.contentHint = contentHint;
}
