import type { ApiEvents } from '../bus/apiEvents';
import type { Resolution } from '../connection/connectionParameters';
import type { SenderEncoding, SetParametersResult } from './senderParameters';
import { findVideoSender, readSenderCodec } from './senders';
import type { QueuedParametersSetter } from './taskQueue';
import { bitrateForTrack, minVideoBitrate, scaleForTrack, textContains, videoBitrateForWidth } from './videoBitrate';

/** What the server last said of the main camera. */
export type MainCamControl = ApiEvents['main-cam-control'];

export type BalanceResult = SetParametersResult & { sender?: RTCRtpSender };

export type SenderBalancerOptions = {
  /** A sender whose codec contains this text is left alone. */
  ignoreForCodec?: string;
  /** The largest video that the server takes. */
  getMaxResolution?: () => Resolution | undefined;
  /** The sender is held low for a while, and has its former bitrate noted. */
  hasSavedBitrate?: (sender: RTCRtpSender) => boolean;
};

/** Hardly a picture, but one that keeps coming. */
const PAUSED_SCALE = 200;

/** Sets how large and how fine the main camera is sent. */
export class SenderBalancer {
  constructor(
    private readonly parametersSetter: QueuedParametersSetter,
    private readonly options: SenderBalancerOptions,
  ) {}

  async balance(connection: RTCPeerConnection, control?: MainCamControl): Promise<BalanceResult> {
    const sender = findVideoSender(connection);
    // A spectator's sender was lowered, and has to stay so.
    if (!sender?.track || this.options.hasSavedBitrate?.(sender)) return createUnchangedResult(sender);
    const { track } = sender;
    const codec = await readSenderCodec(sender);
    if (textContains(codec, this.options.ignoreForCodec)) return createUnchangedResult(sender);

    const encoding = resolveEncoding({ track, codec, control, maxResolution: this.options.getMaxResolution?.() });
    const result = await this.parametersSetter.setEncodingsToSender(sender, encoding);
    return result ? { ...result, sender } : createUnchangedResult(sender);
  }
}

/** The decision alone. */
export function resolveEncoding({
  track,
  codec,
  control,
  maxResolution,
}: {
  track: MediaStreamTrack;
  codec: string;
  control?: MainCamControl;
  maxResolution?: Resolution;
}): SenderEncoding {
  if (control?.mainCam === 'PAUSEMAINCAM') {
    return { scaleResolutionDownBy: PAUSED_SCALE, maxBitrate: minVideoBitrate(codec) };
  }
  const commanded = control?.mainCam === 'MAXMAINCAMRESOLUTION' && parseResolution(control.resolutionMainCam);
  if (commanded) {
    return {
      scaleResolutionDownBy: scaleForTrack(track, commanded),
      maxBitrate: videoBitrateForWidth(commanded.width, codec),
    };
  }
  const scale = scaleForTrack(track, maxResolution);
  return { scaleResolutionDownBy: scale, maxBitrate: bitrateForTrack(track, codec, scale) };
}

function parseResolution(text = ''): Resolution | undefined {
  const [width, height] = text.split('x').map(Number);
  return width && height && width > 0 && height > 0 ? { width, height } : undefined;
}

function createUnchangedResult(sender: RTCRtpSender | undefined): BalanceResult {
  const parameters = { encodings: [{}], transactionId: '0', codecs: [], headerExtensions: [], rtcp: {} };
  return { isChanged: false, parameters, sender };
}
