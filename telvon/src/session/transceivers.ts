/** What a caller wants of the tracks that it sends. */
export type TransceiverOptions = {
  directionAudio?: RTCRtpTransceiverDirection;
  directionVideo?: RTCRtpTransceiverDirection;
  sendEncodings?: RTCRtpEncodingParameters[];
  degradationPreference?: RTCDegradationPreference;
  /** Awaited, so that codecs can be chosen before the offer is made. */
  onAddedTransceiver?: (
    transceiver: RTCRtpTransceiver,
    track: MediaStreamTrack,
    streams: MediaStream | MediaStream[],
  ) => unknown;
};

export type TrackGetter = 'getTracks' | 'getAudioTracks' | 'getVideoTracks';

const LAST_FIREFOX_WITHOUT_ENCODINGS = 109;

/** Firefox took send encodings late; before, a track has to be added without them. */
export function canAddTransceiver(userAgent: string): boolean {
  const firefox = /Firefox\/(\d+)/.exec(userAgent);
  return !firefox || Number(firefox[1]) > LAST_FIREFOX_WITHOUT_ENCODINGS;
}

const USE_ADD_TRANSCEIVER = canAddTransceiver(globalThis.navigator?.userAgent ?? '');

function findDirection({ kind }: MediaStreamTrack, options: TransceiverOptions) {
  return kind === 'audio' ? options.directionAudio : options.directionVideo;
}

export async function addTrackWithTransceiver(
  connection: RTCPeerConnection,
  track: MediaStreamTrack,
  streams: MediaStream[],
  options: TransceiverOptions,
  useAddTransceiver = USE_ADD_TRANSCEIVER,
): Promise<RTCRtpTransceiver | undefined> {
  const { sendEncodings, degradationPreference } = options;
  const direction = findDirection(track, options) ?? 'sendrecv';
  let transceiver: RTCRtpTransceiver | undefined;
  if (useAddTransceiver) {
    transceiver = connection.addTransceiver(track, { direction, streams, ...(sendEncodings && { sendEncodings }) });
  } else {
    connection.addTrack(track, ...streams);
    transceiver = connection.getTransceivers().find(({ sender }) => sender.track === track);
  }
  if (direction !== 'recvonly' && transceiver) {
    await applySenderParameters(transceiver.sender, sendEncodings, degradationPreference);
  }
  return transceiver;
}

async function applySenderParameters(
  sender: RTCRtpSender,
  sendEncodings: RTCRtpEncodingParameters[] | undefined,
  degradationPreference: RTCDegradationPreference | undefined,
): Promise<void> {
  if (!sendEncodings && !degradationPreference) return;
  const parameters = sender.getParameters() ?? {};
  if (sendEncodings) parameters.encodings = fitEncodings(sendEncodings, parameters.encodings);
  if (degradationPreference) parameters.degradationPreference = degradationPreference;
  await sender.setParameters(parameters);
}

/**
 * A sender keeps the number of its encodings and their names, and refuses others. Sound has one, and so has a picture
 * in an answer unless the offer takes layers; such a sender gets the finest.
 */
function fitEncodings(
  wanted: RTCRtpEncodingParameters[],
  own: RTCRtpEncodingParameters[] | undefined,
): RTCRtpEncodingParameters[] {
  if (!own?.length) return wanted;
  const scaleOf = (encoding: RTCRtpEncodingParameters) => encoding.scaleResolutionDownBy ?? 1;
  const fitting =
    own.length === wanted.length ? wanted : wanted.toSorted((a, b) => scaleOf(a) - scaleOf(b)).slice(0, own.length);
  return own.map((encoding, at) => {
    const { rid: _rid, ...values } = fitting[at] ?? encoding;
    return encoding.rid === undefined ? values : { ...values, rid: encoding.rid };
  });
}

/** Adds the stream's tracks, each with a transceiver of its own, for an offer. */
export async function addMediaStreamInTransceiver(
  connection: RTCPeerConnection,
  stream: MediaStream,
  getter: TrackGetter,
  options: TransceiverOptions,
): Promise<void> {
  await Promise.all(
    stream[getter]().map(async (track) => {
      const transceiver = await addTrackWithTransceiver(connection, track, [stream], options);
      if (transceiver) await options.onAddedTransceiver?.(transceiver, track, [stream]);
    }),
  );
}

/**
 * Adds the stream's tracks where the other side's offer has room for them, for an answer. The result sets their send
 * parameters; a sender may have none to set until the answer is made.
 */
export async function addMediaStreamInSender(
  connection: RTCPeerConnection,
  stream: MediaStream,
  getter: TrackGetter,
  options: TransceiverOptions,
): Promise<() => Promise<unknown>> {
  const { sendEncodings, degradationPreference, onAddedTransceiver } = options;
  const senders = await Promise.all(
    stream[getter]().map(async (track) => {
      const sender = connection.addTrack(track, stream);
      const transceiver = connection.getTransceivers().find((candidate) => candidate.sender === sender);
      const direction = findDirection(track, options);
      if (transceiver && direction && transceiver.direction !== direction) setDirection(transceiver, direction);
      if (transceiver) await onAddedTransceiver?.(transceiver, track, stream);
      return sender;
    }),
  );
  return () =>
    Promise.all(senders.map((sender) => applySenderParameters(sender, sendEncodings, degradationPreference)));
}

/** Some browsers want the direction changed by a call. */
function setDirection(
  transceiver: RTCRtpTransceiver & { setDirection?: (direction: RTCRtpTransceiverDirection) => void },
  direction: RTCRtpTransceiverDirection,
): void {
  if (transceiver.setDirection) transceiver.setDirection(direction);
  else transceiver.direction = direction;
}

/** Takes media of a kind that this side doesn't send, unless the other side's offer has it already. */
export function addReceivers(connection: RTCPeerConnection, options: TransceiverOptions): void {
  const present = new Set(connection.getTransceivers().map(({ receiver }) => receiver.track.kind));
  const wanted = { audio: options.directionAudio, video: options.directionVideo };
  for (const kind of ['audio', 'video'] as const) {
    if (wanted[kind] === 'recvonly' && !present.has(kind)) connection.addTransceiver(kind, { direction: 'recvonly' });
  }
}
