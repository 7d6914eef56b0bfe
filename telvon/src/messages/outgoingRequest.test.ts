/*
 * Checks outgoing requests by writing them to text and reading that text back with the parser for
 * incoming messages. The read helper supplies the Via that a transaction would set, then writes
 * and parses. The cases cover faithful values, line breaks smuggled into values, and the
 * independence of a clone.
 */
import { expect, test } from 'vitest';

import { FakeUserAgent } from '../testing/fakeUserAgent';
import type { IncomingRequest } from './incomingMessage';
import { OutgoingRequest } from './outgoingRequest';
import { parseMessage } from './parseMessage';
import { URI } from './uri';

const target = URI.parse('sip:bo@server.test')!;

function read(request: OutgoingRequest): IncomingRequest {
  // The constructor leaves Via empty, and the parser needs one that it can read.
  request.setHeader('via', 'SIP/2.0/WSS me.invalid;branch=z9hG4bK1');
  return parseMessage(request.toString(), request.ua) as IncomingRequest;
}

test('what is written reads the same', () => {
  const ua = new FakeUserAgent({ display_name: 'Anna "Ö" \\', user_agent: 'Client 1' });
  const request = new OutgoingRequest(
    'INVITE',
    target,
    ua,
    { route_set: ['<sip:p1;lr>', '<sip:p2;lr>'], cseq: 5, to_tag: 't', from_tag: 'f' },
    ['x-webrtc-Maincam: ON', 'X-Two: a', 'X-Two: b'],
    'ж',
  );
  const message = read(request);
  expect(message).toMatchObject({ method: 'INVITE', cseq: 5, from_tag: 'f', to_tag: 't', body: 'ж' });
  expect(message.from?.display_name).toBe('Anna "Ö" \\');
  // The user agent's own prefix comes first, then the 15 random characters of createCallId.
  expect(message.call_id).toMatch(/^mine!\w{15}$/);
  expect(message.getHeaders('route')).toEqual(['<sip:p1;lr>', '<sip:p2;lr>']);
  expect(message.getHeaders('x-two')).toEqual(['a', 'b']);
  // The length is 2 because the one Cyrillic letter of the body takes two octets. No timer or gruu
  // appears in Supported, since this user agent has neither session timers nor a gruu.
  expect(['max-forwards', 'user-agent', 'supported', 'content-length'].map((name) => message.getHeader(name))).toEqual([
    '69',
    'Client 1',
    'ice,replaces,outbound',
    '2',
  ]);
  // A server that compares header names letter by letter finds them as the caller wrote them.
  expect(request.toString()).toContain('\r\nx-webrtc-Maincam: ON\r\n');
});

test('no value adds a header of its own', () => {
  const ua = new FakeUserAgent({ display_name: 'Ann\r\nEvil: 1' });
  // The second line has its break before the colon, so the break lands in the header name and not
  // in the value. The last two lines are empty once trimmed and are skipped.
  const request = new OutgoingRequest('INFO', target, ua, {}, ['X-Name: 5\r\n \r\nEvil: 2', 'X-Na\nEvil: 3', '', '\r']);
  request.setHeader('reason', 'a \r Evil: 4');
  const message = read(request);
  expect(message.hasHeader('evil')).toBe(false);
  expect([message.getHeader('x-name'), message.getHeader('reason')]).toEqual(['5 Evil: 2', 'a Evil: 4']);
});

test('a copy can be changed alone', () => {
  const request = new OutgoingRequest('INFO', target, new FakeUserAgent(), {}, ['X-Name: 1'], 'body');
  const copy = request.clone();
  expect(copy.toString()).toBe(request.toString());
  // Headers, request URI and body are each changed on the copy, as each is held in a different
  // way: a map of entries, an object and a plain string.
  copy.setHeader('x-name', '2');
  copy.ruri.setParam('lr');
  copy.body = null;
  expect([request.getHeader('x-name'), request.ruri.toString(), request.body]).toEqual([
    '1',
    'sip:bo@server.test',
    'body',
  ]);
});
