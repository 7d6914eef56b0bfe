/*
 * Checks the H264 restriction on whole session descriptions as text: one that has to lose codecs,
 * one that has to come back untouched. The user agent strings at the end go through the real
 * parser and settle which browser versions ask for the restriction at all.
 */
import { expect, test } from 'vitest';

import { createUaParser } from '../tools/browserFacts';
import { isH264RestrictionNeeded, restrictH264ToPacketizationMode1 } from './restrictH264ToPacketizationMode1';

const audio = ['m=audio 9 UDP/TLS/RTP/SAVPF 109', 'a=rtpmap:109 opus/48000/2'];
const session = ['v=0', 's=-'];

// The order of the payload types matters. 102 has mode 10, which a plain search for
// "packetization-mode=1" would take for a match; 104 is the first true one, written in lower case;
// 106 fits as well but comes too late.
test.each(['\r\n', '\n'])('of all forms of H264 one is left, with its retransmissions (%j)', (lineBreak) => {
  const offered = [
    'm=video 9 UDP/TLS/RTP/SAVPF 96 102 103 104 105 106 107',
    'c=IN IP4 0.0.0.0',
    'a=rtpmap:96 VP8/90000',
    'a=rtpmap:102 H264/90000',
    'a=fmtp:102 profile-level-id=42e01f;packetization-mode=10',
    'a=rtpmap:103 rtx/90000',
    'a=fmtp:103 apt=102',
    'a=rtpmap:104 h264/90000',
    'a=fmtp:104 profile-level-id=42e01f;packetization-mode=1;level-asymmetry-allowed=1',
    'a=rtcp-fb:104 nack',
    'a=rtcp-fb:* ccm fir',
    'a=rtpmap:105 rtx/90000',
    'a=fmtp:105 apt=104',
    'a=rtpmap:106 H264/90000',
    'a=fmtp:106 packetization-mode=1',
    'a=rtcp-fb:106 nack',
    'a=rtpmap:107 rtx/90000',
    'a=fmtp:107 apt=106',
  ];
  // The feedback line with `*` stays, as it belongs to no single payload type.
  const left = [
    'm=video 9 UDP/TLS/RTP/SAVPF 104 105',
    'c=IN IP4 0.0.0.0',
    'a=rtpmap:104 h264/90000',
    'a=fmtp:104 profile-level-id=42e01f;packetization-mode=1;level-asymmetry-allowed=1',
    'a=rtcp-fb:104 nack',
    'a=rtcp-fb:* ccm fir',
    'a=rtpmap:105 rtx/90000',
    'a=fmtp:105 apt=104',
  ];
  // Audio stands on both sides of the video section, so a change that spills over would show.
  const write = (video: string[]) => [...session, ...audio, ...video, ...audio, ''].join(lineBreak);
  expect(restrictH264ToPacketizationMode1(write(offered))).toBe(write(left));
});

test('without a form in packetization mode 1 nothing changes', () => {
  const sdp = ['m=video 9 RTP 96 102', 'a=rtpmap:96 VP8/90000', 'a=rtpmap:102 H264/90000', ''].join('\r\n');
  expect(restrictH264ToPacketizationMode1(sdp)).toBe(sdp);
});

// Both ends of the range are tried from inside and outside: 103 and 138 are out, 104 and 137 are
// in.
test.each([
  ['Firefox/103.0', false],
  ['Firefox/104.0', true],
  ['Firefox/137.0', true],
  ['Firefox/138.0', false],
  ['Chrome/120.0.0.0 Safari/537.36', false],
])('%s needs it: %s', (browser, isNeeded) => {
  const userAgent = `Mozilla/5.0 (X11; Linux x86_64; rv:109.0) Gecko/20100101 ${browser}`;
  expect(isH264RestrictionNeeded(createUaParser(userAgent))).toBe(isNeeded);
});
