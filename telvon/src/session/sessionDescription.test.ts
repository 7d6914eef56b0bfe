/*
 * Checks the functions that recognise a hold, write one and notice new ICE credentials, on tiny
 * descriptions written by hand. Each case lists its media sections, which describeSections joins
 * into one text. isHoldOffer gets that text parsed, while the other two functions take it as it
 * is.
 */
import { parse } from 'sdp-transform';
import { expect, test } from 'vitest';

import { hasNewIceCredentials, holdDescription, isHoldOffer } from './sessionDescription';

const describeSections = (...sections: string[]) =>
  `v=0\r\n${sections.map((section) => `m=${section.replaceAll('|', '\r\n')}\r\n`).join('')}`;

// Neither a refused section (port 0) nor one that is neither sound nor picture counts, so the
// second offer holds although its video says sendrecv. No direction at all means both ways.
test.each([
  [['audio 9 X 0|a=sendonly', 'video 9 X 0|a=inactive'], true],
  [['audio 9 X 0|a=sendonly', 'video 0 X 0|a=sendrecv', 'application 9 X 0'], true],
  [['audio 9 X 0|a=sendonly', 'video 9 X 0'], false],
  [['audio 9 X 0|a=sendonly', 'video 9 X 0|a=recvonly'], false],
  [['application 9 X 0'], false],
])('an offer of %j holds the call: %s', (sections, expected) => {
  expect(isHoldOffer(parse(describeSections(...sections)))).toBe(expected);
});

test('holding a call takes nothing more and changes nothing else', () => {
  const sdp = describeSections('audio 9 X 0|a=sendrecv|a=rtcp:9', 'video 9 X 0|a=recvonly', 'video 9 X 0|a=sendonly');
  expect(holdDescription(sdp)).toBe(
    describeSections('audio 9 X 0|a=sendonly|a=rtcp:9', 'video 9 X 0|a=inactive', 'video 9 X 0|a=sendonly'),
  );
});

// Sections are compared by position, so the added video has no known counterpart and doesn't count
// as a restart.
test.each([
  ['the same', ['audio 9 X 0|a=ice-ufrag:a|a=ice-pwd:b'], false],
  ['another password', ['audio 9 X 0|a=ice-ufrag:a|a=ice-pwd:c'], true],
  ['one more section', ['audio 9 X 0|a=ice-ufrag:a|a=ice-pwd:b', 'video 9 X 0|a=ice-ufrag:d|a=ice-pwd:e'], false],
  ['a refused section', ['audio 0 X 0'], false],
])('%s: new credentials %s', (_name, sections, expected) => {
  const known = describeSections('audio 9 X 0|a=ice-ufrag:a|a=ice-pwd:b');
  expect(hasNewIceCredentials(known, describeSections(...sections))).toBe(expected);
});

// Only the first section named in the BUNDLE group counts: the known text yields "old b" for
// section 0 and nothing for section 1, so a change in section 1 goes unnoticed.
test.each([
  ['leads', ['new', 'old'], true],
  ['follows', ['old', 'new'], false],
  ['has no', ['new'], true],
])('new credentials of a section that %s the others on their common way: %s', (_name, fragments, expected) => {
  const describeBundle = (names: string[]) => {
    const sections = names.map((name, mid) => `audio 9 X 0|a=mid:${mid}|a=ice-ufrag:${name}|a=ice-pwd:b`);
    return describeSections(...sections).replace('v=0', `v=0\r\na=group:BUNDLE ${[...names.keys()].join(' ')}`);
  };
  expect(hasNewIceCredentials(describeBundle(['old', 'old']), describeBundle(fragments))).toBe(expected);
});
