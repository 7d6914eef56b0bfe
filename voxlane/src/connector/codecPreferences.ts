import { createConnectorLogger } from '../logger';

const log = createConnectorLogger('setCodecPreferences');

export type CodecLists = {
  /** MIME types, the most wanted first. */
  preferredMimeTypesVideoCodecs?: readonly string[];
  excludeMimeTypesVideoCodecs?: readonly string[];
};

/** Codecs that the browser can both send and receive, in the order in which it would send them. */
function listCommonVideoCodecs(): RTCRtpCodec[] {
  const received = RTCRtpReceiver.getCapabilities('video')?.codecs ?? [];
  return (RTCRtpSender.getCapabilities('video')?.codecs ?? []).filter((codec) =>
    received.some(
      (other) =>
        other.mimeType === codec.mimeType &&
        other.clockRate === codec.clockRate &&
        other.channels === codec.channels &&
        other.sdpFmtpLine === codec.sdpFmtpLine,
    ),
  );
}

/** The codecs that may be used, in the order in which they are wanted. */
function orderCodecs<Codec extends Pick<RTCRtpCodec, 'mimeType'>>(
  codecs: readonly Codec[],
  { preferredMimeTypesVideoCodecs: preferred = [], excludeMimeTypesVideoCodecs: excluded = [] }: CodecLists,
): Codec[] {
  const rank = ({ mimeType }: Codec) => (preferred.includes(mimeType) ? preferred.indexOf(mimeType) : preferred.length);
  return codecs.filter(({ mimeType }) => !excluded.includes(mimeType)).toSorted((a, b) => rank(a) - rank(b));
}

/** Does nothing for sound, nor without any wish. Never throws: a call with another codec is better than none. */
export function setCodecPreferences(transceiver: RTCRtpTransceiver, lists: CodecLists): void {
  const { preferredMimeTypesVideoCodecs: preferred, excludeMimeTypesVideoCodecs: excluded } = lists;
  if (!preferred?.length && !excluded?.length) return;
  // Old browsers have no such method.
  const { setCodecPreferences: set } = transceiver as Partial<RTCRtpTransceiver>;
  if (!set || transceiver.sender.track?.kind !== 'video') return;
  try {
    set.call(transceiver, orderCodecs(listCommonVideoCodecs(), lists));
  } catch (error) {
    log('setCodecPreferences error', error);
  }
}
