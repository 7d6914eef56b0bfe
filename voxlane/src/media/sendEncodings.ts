/*
 * Fits a video track into a maximum resolution by raising the downscaling of its encodings;
 * without a maximum they pass through untouched.
 */
import type { Resolution } from '../connection/connectionParameters';
import { scaleForTrack } from './videoBitrate';

type SendEncodingsParameters = {
  videoTrack: MediaStreamTrack;
  sendEncodings?: RTCRtpEncodingParameters[];
  maxResolution?: Resolution;
};

/** The encodings with which the track is sent no larger than the server takes it. */
export function resolveSendEncodings({
  videoTrack,
  sendEncodings,
  maxResolution,
}: SendEncodingsParameters): RTCRtpEncodingParameters[] | undefined {
  if (!maxResolution) return sendEncodings;
  const factor = scaleForTrack(videoTrack, maxResolution);
  if (!sendEncodings?.length) return [{ scaleResolutionDownBy: factor }];
  // 1920x1080 into 1280x720 needs 1.5, so a given 2 stays and a missing scale becomes 1.5.
  return sendEncodings.map((encoding) => ({
    ...encoding,
    scaleResolutionDownBy: factor === 1 ? 1 : Math.max(encoding.scaleResolutionDownBy ?? 1, factor),
  }));
}
