import { addTransceiverForTrack, type OnAddedTransceiver, replaceSenderTrack } from './attachTrack';
import type { SendParameters } from './senderParameters';
import { findSenderOfSameKind } from './senders';

export type UpdateSendersOptions = SendParameters & {
  directionAudio?: RTCRtpTransceiverDirection;
  directionVideo?: RTCRtpTransceiverDirection;
  /** Removes what only the previous stream had. On by default. */
  deleteExisting?: boolean;
  /** Adds what only the new stream has. On by default. */
  addMissing?: boolean;
  /** Renegotiates even if no sender came or went. */
  forceRenegotiation?: boolean;
  onAddedTransceiver?: OnAddedTransceiver;
  /** Senders of something else in the same call, such as a presentation, which keep their tracks. */
  isReserved?: (sender: RTCRtpSender) => boolean;
};

/** Sends `stream` in place of `localMediaStream`. A track that can't be sent doesn't keep the others back. */
export async function updateSendersFromStream({
  connection,
  stream,
  localMediaStream,
  renegotiate,
  options: { deleteExisting = true, addMissing = true, forceRenegotiation = false, isReserved, ...options },
}: {
  connection: RTCPeerConnection;
  stream: MediaStream;
  localMediaStream?: MediaStream;
  renegotiate: () => Promise<unknown>;
  options: UpdateSendersOptions;
}): Promise<MediaStream> {
  let isRenegotiationNeeded = forceRenegotiation;
  for (const track of stream.getTracks()) {
    const sender = findSenderOfSameKind(connection, track, isReserved);
    if (sender?.track === track || (!sender && !addMissing)) continue;
    // An added track has to be negotiated even if its parameters were then refused.
    if (!sender) isRenegotiationNeeded = true;
    await (sender ? replaceSenderTrack(sender, track, options) : addTrack(connection, track, stream, options)).catch(
      () => {},
    );
  }
  const kept = new Set(stream.getTracks());
  const leftOver = localMediaStream?.getTracks().filter((track) => !kept.has(track)) ?? [];
  if (deleteExisting && removeSenders(connection, leftOver)) isRenegotiationNeeded = true;
  if (isRenegotiationNeeded) await renegotiate();
  return stream;
}

function addTrack(
  connection: RTCPeerConnection,
  track: MediaStreamTrack,
  stream: MediaStream,
  { directionAudio, directionVideo, ...options }: UpdateSendersOptions,
): Promise<unknown> {
  const direction = track.kind === 'audio' ? directionAudio : directionVideo;
  return addTransceiverForTrack(connection, track, { ...options, direction }, [stream]);
}

/** True when there was something to remove. */
function removeSenders(connection: RTCPeerConnection, tracks: readonly MediaStreamTrack[]): boolean {
  const senders = connection.getSenders().filter(({ track }) => track && tracks.includes(track));
  for (const sender of senders) connection.removeTrack(sender);
  return senders.length > 0;
}
