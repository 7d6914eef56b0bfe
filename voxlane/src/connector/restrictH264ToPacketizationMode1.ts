/*
 * Cuts the H264 forms in a session description down to a single one by editing its text. The
 * description is split into its media sections, the video ones are filtered by payload type, and
 * everything is joined again with the line break it came with.
 */
import type { createUaParser } from '../tools/browserFacts';

type BrowserFacts = Pick<ReturnType<typeof createUaParser>, 'isFirefox' | 'browserVersionParsed'>;

/** These versions offer H264 in several forms, of which the server wants to see one. */
export function isH264RestrictionNeeded({ isFirefox, browserVersionParsed: { major = 0 } }: BrowserFacts): boolean {
  // Both ends belong to the range. A version that could not be parsed counts as 0 and so falls
  // outside.
  return isFirefox && major >= 104 && major <= 137;
}

/** Leaves in each video section with H264 only its first form in packetization mode 1, with its retransmissions. */
export function restrictH264ToPacketizationMode1(sdp: string): string {
  const lineBreak = sdp.includes('\r\n') ? '\r\n' : '\n';
  return sdp
    .split(/^(?=m=)/m)
    .map((section) => (section.startsWith('m=video ') ? restrictSection(section, lineBreak) : section))
    .join('');
}

/**
 * Without a fitting form the section goes back as it was, other codecs included. Otherwise VP8 and
 * the like go too: "96 102 104 105" becomes "104 105" if 105 has apt=104.
 */
function restrictSection(section: string, lineBreak: string): string {
  const [mediaLine = '', ...attributes] = section.split(lineBreak);
  const [media, port, protocol, ...payloadTypes] = mediaLine.split(' ');
  const hasCodec = (payloadType: string, codec: string) =>
    attributes.some((line) => line.toLowerCase() === `a=rtpmap:${payloadType} ${codec}/90000`);
  // Compares whole parameters, so that mode 10 does not pass for mode 1.
  const hasParameter = (payloadType: string, parameter: string) =>
    attributes.some(
      (line) => line.startsWith(`a=fmtp:${payloadType} `) && line.split(/[ ;]/).slice(1).includes(parameter),
    );

  const chosen = payloadTypes.find((each) => hasCodec(each, 'h264') && hasParameter(each, 'packetization-mode=1'));
  if (chosen === undefined) return section;
  const kept = payloadTypes.filter(
    (each) => each === chosen || (hasCodec(each, 'rtx') && hasParameter(each, `apt=${chosen}`)),
  );
  // Lines that name no payload type number, such as `c=` or `a=rtcp-fb:*`, hold for the whole
  // section and stay.
  const keptAttributes = attributes.filter((line) => {
    const payloadType = /^a=(?:rtpmap|fmtp|rtcp-fb):(\d+)/.exec(line)?.[1];
    return payloadType === undefined || kept.includes(payloadType);
  });
  return [[media, port, protocol, ...kept].join(' '), ...keptAttributes].join(lineBreak);
}
