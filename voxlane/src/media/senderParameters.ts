/** What a caller wants of a sender; the rest of its parameters is the browser's. */
export type WantedParameters = {
  encodings?: readonly RTCRtpEncodingParameters[];
  /** Left out, it is cleared. */
  degradationPreference?: RTCDegradationPreference;
};

export type SendParameters = {
  sendEncodings?: readonly RTCRtpEncodingParameters[];
  degradationPreference?: RTCDegradationPreference;
};

export type SetParametersResult = { parameters: RTCRtpSendParameters; isChanged: boolean };

/** Setting parameters can make the encoder start anew, so it is done for real changes only. */
function hasSenderParametersChanged(previous: RTCRtpSendParameters, next: RTCRtpSendParameters): boolean {
  return (
    hasListChanged(previous.codecs, next.codecs) ||
    hasListChanged(previous.headerExtensions, next.headerExtensions) ||
    hasListChanged(previous.encodings, next.encodings) ||
    previous.rtcp?.cname !== next.rtcp?.cname ||
    previous.rtcp?.reducedSize !== next.rtcp?.reducedSize ||
    previous.degradationPreference !== next.degradationPreference
  );
}

function hasListChanged(previous: readonly object[] = [], next: readonly object[] = []): boolean {
  return (
    previous.length !== next.length || previous.some((entry, at) => JSON.stringify(entry) !== JSON.stringify(next[at]))
  );
}

/** Merges the wanted values into the sender's own. A maximum bitrate that isn't given stays, unless it may be reset. */
export async function setParametersToSender(
  sender: RTCRtpSender,
  { encodings = [], degradationPreference }: WantedParameters,
  { isResetAllowed = false } = {},
): Promise<SetParametersResult> {
  const parameters = sender.getParameters();
  const previous = structuredClone(parameters);
  // Old browsers give no encodings until some are set.
  parameters.encodings ??= [];
  while (parameters.encodings.length < encodings.length) parameters.encodings.push({});
  parameters.encodings.forEach((encoding, at) => mergeEncoding(encoding, encodings[at] ?? {}, isResetAllowed));
  if (degradationPreference) parameters.degradationPreference = degradationPreference;
  else delete parameters.degradationPreference;

  const isChanged = hasSenderParametersChanged(previous, parameters);
  if (isChanged) await sender.setParameters(parameters);
  return { parameters, isChanged };
}

function mergeEncoding(
  encoding: RTCRtpEncodingParameters,
  { maxBitrate, scaleResolutionDownBy }: RTCRtpEncodingParameters,
  isResetAllowed: boolean,
): void {
  if (maxBitrate !== undefined) encoding.maxBitrate = maxBitrate;
  else if (isResetAllowed) delete encoding.maxBitrate;
  if (scaleResolutionDownBy === undefined) return;
  const scale = Math.max(scaleResolutionDownBy, 1);
  if (scale !== (encoding.scaleResolutionDownBy ?? 1)) encoding.scaleResolutionDownBy = scale;
}

export type SenderEncoding = Pick<RTCRtpEncodingParameters, 'scaleResolutionDownBy' | 'maxBitrate'>;
export type OnSetParameters = (parameters: RTCRtpSendParameters) => void;

export async function setEncodingsToSender(
  sender: RTCRtpSender,
  { scaleResolutionDownBy, maxBitrate }: SenderEncoding,
  onSetParameters?: OnSetParameters,
): Promise<SetParametersResult> {
  const result = await setParametersToSender(sender, { encodings: [{ scaleResolutionDownBy, maxBitrate }] });
  if (result.isChanged) onSetParameters?.(result.parameters);
  return result;
}

/** Does nothing for a caller that wants nothing. */
export async function applySendParameters(
  sender: RTCRtpSender,
  { sendEncodings, degradationPreference }: SendParameters,
): Promise<void> {
  if (!sendEncodings && !degradationPreference) return;
  await setParametersToSender(sender, { encodings: sendEncodings, degradationPreference });
}
