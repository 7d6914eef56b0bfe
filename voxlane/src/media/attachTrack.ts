import { browserFacts } from '../tools/browserFacts';
import { applySendParameters, type SendParameters } from './senderParameters';

export type OnAddedTransceiver = (transceiver: RTCRtpTransceiver, track: MediaStreamTrack) => unknown;

export type AttachOptions = SendParameters & {
  direction?: RTCRtpTransceiverDirection;
  /** Awaited, so that codecs can be chosen before the next offer. */
  onAddedTransceiver?: OnAddedTransceiver;
};

/** Firefox took send encodings late; before, a track has to be added without them. */
const LAST_FIREFOX_WITHOUT_ENCODINGS = { major: 109, minor: 0, patch: 0 };
const CAN_ADD_TRANSCEIVER =
  !browserFacts.isFirefox || !browserFacts.hasLessOrEqualBrowserVersion(LAST_FIREFOX_WITHOUT_ENCODINGS);

/** Gives the track a transceiver of its own. */
export async function addTransceiverForTrack(
  connection: RTCPeerConnection,
  track: MediaStreamTrack,
  { direction = 'sendrecv', onAddedTransceiver, ...parameters }: AttachOptions,
  streams: MediaStream[] = [],
  canAddTransceiver = CAN_ADD_TRANSCEIVER,
): Promise<RTCRtpTransceiver | undefined> {
  let transceiver: RTCRtpTransceiver | undefined;
  if (canAddTransceiver) {
    const sendEncodings = parameters.sendEncodings && [...parameters.sendEncodings];
    transceiver = connection.addTransceiver(track, { direction, streams, ...(sendEncodings && { sendEncodings }) });
  } else {
    transceiver = findTransceiver(connection, connection.addTrack(track, ...streams));
  }
  if (transceiver && direction !== 'recvonly') await applySendParameters(transceiver.sender, parameters);
  if (transceiver) await onAddedTransceiver?.(transceiver, track);
  return transceiver;
}

/** Adds the track where the connection has room for it: in a transceiver that only receives, if there is one. */
export async function addTrackToConnection(
  connection: RTCPeerConnection,
  track: MediaStreamTrack,
  { direction, onAddedTransceiver, ...parameters }: AttachOptions,
): Promise<RTCRtpSender> {
  const sender = connection.addTrack(track);
  const transceiver = findTransceiver(connection, sender);
  if (transceiver && direction && direction !== transceiver.direction) setDirection(transceiver, direction);
  await applySendParameters(sender, parameters);
  if (transceiver) await onAddedTransceiver?.(transceiver, track);
  return sender;
}

function findTransceiver(connection: RTCPeerConnection, sender: RTCRtpSender): RTCRtpTransceiver | undefined {
  return connection.getTransceivers().find((transceiver) => transceiver.sender === sender);
}

/** Some browsers want the direction changed by a call. */
function setDirection(
  transceiver: RTCRtpTransceiver & { setDirection?: (direction: RTCRtpTransceiverDirection) => void },
  direction: RTCRtpTransceiverDirection,
): void {
  if (transceiver.setDirection) transceiver.setDirection(direction);
  else transceiver.direction = direction;
}

export function hasRecvOnlyTransceiver(connection: RTCPeerConnection): boolean {
  return connection.getTransceivers().some(({ currentDirection }) => currentDirection === 'recvonly');
}

export async function replaceSenderTrack(
  sender: RTCRtpSender,
  track: MediaStreamTrack,
  parameters: SendParameters,
): Promise<void> {
  await sender.replaceTrack(track);
  await applySendParameters(sender, parameters);
}
