/*
 * Checks the text of replies, from a parsed request to what its transaction is given to send. The
 * receive helper builds a request with a transaction that merely records, so that reply runs as
 * usual and its text lands in the shared list. That list is emptied before each test, and the
 * expectations look at order, tags, optional headers and refused arguments.
 */
import { beforeEach, expect, test, vi } from 'vitest';

import { FakeUserAgent } from '../testing/fakeUserAgent';
import type { NonInviteServerTransaction } from '../transactions/nonInviteServerTransaction';
import type { UserAgentOptions } from '../userAgentServices';
import { IncomingRequest, IncomingResponse } from './incomingMessage';
import { parseMessage } from './parseMessage';

let replies: string[];
beforeEach(() => {
  replies = [];
});

function receive(
  method: string,
  options: Partial<UserAgentOptions> = {},
  to = '<sip:bo@server.test>',
): IncomingRequest {
  const ua = new FakeUserAgent(options);
  // The folded From, the two Via lines and the Record-Route with two entries are there to show how
  // each comes back in a reply. To is a parameter because its tag decides whether the reply adds
  // one.
  const lines = [
    `${method} sip:bo@me.invalid SIP/2.0`,
    'Via: SIP/2.0/WSS a.test;branch=z9hG4bK1',
    'Via: SIP/2.0/UDP b.test',
    'Record-Route: <sip:p1;lr>, <sip:p2;lr>',
    'From: "Ann"\r\n <sip:ann@server.test>;tag=a',
    `To: ${to}`,
    'Call-ID: one',
    `CSeq: 7 ${method}`,
  ];
  const request = parseMessage([...lines, '', ''].join('\r\n'), ua) as IncomingRequest;
  request.transport = ua.transport;
  // Only the method that reply needs here is given, hence the cast by way of unknown.
  request.server_transaction = {
    receiveResponse: (_: number, text: string) => replies.push(text),
  } as unknown as NonInviteServerTransaction;
  return request;
}

test('the answer to an INVITE brings back the way, the parties and the offer', () => {
  const request = receive('INVITE', { session_timers: true, extra_headers: ['X-Own: 1 '] });
  request.to_tag = 'mine';
  request.reply(200, null, ['Contact: <sip:me@me.invalid>'], 'v=0 ж');
  // The order is part of the expectation. Record-Route appears since this is a success to an
  // INVITE, the caller's headers come before those of the configuration, and the length is 6: four
  // plain characters and two octets for the last letter.
  expect(replies[0]?.split('\r\n')).toEqual([
    'SIP/2.0 200 OK',
    'Record-Route: <sip:p1;lr>',
    'Record-Route: <sip:p2;lr>',
    'Via: SIP/2.0/WSS a.test;branch=z9hG4bK1',
    'Via: SIP/2.0/UDP b.test',
    'To: <sip:bo@server.test>;tag=mine',
    'From: "Ann" <sip:ann@server.test>;tag=a',
    'Call-ID: one',
    'CSeq: 7 INVITE',
    'Contact: <sip:me@me.invalid>',
    'X-Own: 1',
    'Supported: timer,ice,replaces,outbound',
    'Content-Type: application/sdp',
    'Content-Length: 6',
    '',
    'v=0 ж',
  ]);
});

// OPTIONS asks what this side can do and gets both lists. Otherwise 405 names the methods, 415 the
// body types, and a plain success neither.
test.each([
  ['OPTIONS', 200, ['Allow', 'Accept']],
  ['MESSAGE', 405, ['Allow']],
  ['MESSAGE', 415, ['Accept']],
  ['MESSAGE', 200, []],
])('%s answered with %i names what is allowed: %j', (method, code, names) => {
  receive(method).reply(code);
  expect(replies[0]?.match(/^(?:Allow|Accept)(?=:)/gm) ?? []).toEqual(names);
});

test('without a tag of its own each reply draws a new one, and 100 carries none', () => {
  const request = receive('OPTIONS');
  for (const code of [100, 200, 200]) request.reply(code);
  // The tag group is optional and the match must reach the end of the line, so a To without tag
  // gives undefined and not a failed match.
  const tags = replies.map((reply) => /^To: .*?(?:;tag=(\w+))?\r$/m.exec(reply)?.[1]);
  expect(tags[0]).toBeUndefined();
  // The three different values are undefined for 100 and one tag for each 200.
  expect(new Set(tags).size).toBe(3);
  // A tag that came with the request is kept and no second one is added.
  receive('BYE', {}, '<sip:bo@server.test>;tag=theirs').reply(200);
  expect(replies.at(-1)).toContain('To: <sip:bo@server.test>;tag=theirs\r\n');
});

test('line breaks in what a caller hands over add no header', () => {
  // The second extra header is nothing but a line break. Trimmed to an empty line it would end the
  // headers early, so it is dropped.
  receive('BYE').reply(200, 'Fine\r\nEvil: 1', ['X-Name: Ann \r\n Evil: 2', '\r\n'], null);
  expect(replies[0]).toMatch(/^SIP\/2.0 200 Fine Evil: 1\r\n/);
  expect(replies[0]).toContain('\r\nX-Name: Ann Evil: 2\r\nSupported');
});

// The codes lie just outside the range from 100 to 699. The cast lets a number pass as reason, as
// a caller without type checks could do.
test.each([
  [99, undefined, 'Invalid status_code: 99'],
  [700, undefined, 'Invalid status_code: 700'],
  [200, 7 as never, 'Invalid reason_phrase: 7'],
])('%j with reason %j is refused and nothing sent', (code, reason, message) => {
  const request = receive('BYE');
  const send = vi.spyOn(request.transport!, 'send');
  expect(() => request.reply(code, reason)).toThrow(new TypeError(message));
  expect(() => request.reply_sl(code, reason)).toThrow(new TypeError(message));
  // Both ways of replying check their arguments before anything goes out, so neither the
  // transaction nor the transport has been used.
  expect([replies, send.mock.calls]).toEqual([[], []]);
});

test('an empty response can stand for a failure of this side', () => {
  const response = new IncomingResponse();
  response.body = 'why';
  expect([response.status_code, response.from, response.getHeader('to'), response.body]).toEqual([
    null,
    null,
    undefined,
    'why',
  ]);
  // A request lacks the property altogether, so its presence tells a response from a request even
  // while the code is still null.
  expect('status_code' in new IncomingRequest(new FakeUserAgent())).toBe(false);
});
