/*
 * Puts the parser through well-formed, unusual, faulty, huge and damaged messages. Most cases
 * start from the same five identity headers and add or replace a line, so that a refusal can be
 * traced to that line. Reading happens in two stages, and the cases follow both: parseMessage
 * checks a message on arrival, and parseHeader reads single values later on demand.
 */
import { describe, expect, test } from 'vitest';

import { FakeUserAgent } from '../testing/fakeUserAgent';
import { IncomingRequest, type IncomingResponse } from './incomingMessage';
import { parseMessage } from './parseMessage';

const ua = new FakeUserAgent();

/**
 * The order matters to the case without From, which keeps the first entry and drops the second by
 * position.
 */
const identity = [
  'Via: SIP/2.0/WSS server.test;branch=z9hG4bK1',
  'From: <sip:ann@server.test>;tag=a',
  'To: <sip:bo@server.test>',
  'Call-ID: one@server.test',
  'CSeq: 7 INFO',
];

function parse(...lines: string[]) {
  return parseMessage(lines.join('\r\n'), ua);
}

/** A whole request with these lines among its headers. */
function request(...lines: string[]): IncomingRequest | undefined {
  // The two empty strings at the end join into the line break after the last header and the empty
  // line that closes the headers. The body is then empty.
  return parse('INFO sip:bo@me.invalid SIP/2.0', ...identity, ...lines, '', '') as IncomingRequest | undefined;
}

test('a request gives all that its readers ask for', () => {
  const message = request('Contact: "Ann \\"A\\" Öz" <sip:ann@10.0.0.1:5060;transport=ws>;q=0.5', 'X-Any: 1');
  expect(message).toBeInstanceOf(IncomingRequest);
  expect(message).toMatchObject({ method: 'INFO', call_id: 'one@server.test', cseq: 7, via_branch: 'z9hG4bK1' });
  expect(message).toMatchObject({ from_tag: 'a', to_tag: undefined, body: '' });
  expect(String(message?.ruri)).toBe('sip:bo@me.invalid');
  const contact = message?.parseHeader('contact');
  expect([contact?.display_name, contact?.uri.user, contact?.uri.port, contact?.getParam('q')]).toEqual([
    'Ann "A" Öz',
    'ann',
    5060,
    '0.5',
  ]);
  // An underscore in the name asked for stands for a hyphen, and the case of the letters makes no
  // difference.
  expect([message?.getHeader('x_any'), message?.getHeader('X-ANY'), message?.hasHeader('x-none')]).toEqual([
    '1',
    '1',
    false,
  ]);
});

test('a response takes its method from CSeq', () => {
  // The status line names no method, so INFO can come only from the CSeq among the identity
  // headers.
  const message = parse('SIP/2.0 183 Всё ещё звонит', ...identity, '', '') as IncomingResponse;
  expect(message).toMatchObject({ status_code: 183, reason_phrase: 'Всё ещё звонит', method: 'INFO' });
});

test('compact names, folded lines and lists mean the same as their plain forms', () => {
  const message = parse(
    'INVITE sip:bo@me.invalid SIP/2.0',
    'v: SIP / 2.0 / WSS first.test:443 ; branch = z9hG4bK1 , SIP/2.0/UDP second.test',
    'Via: SIP/2.0/UDP third.test;received=2001:db8::1',
    'f:Ann of the',
    '\tHouse <sip:ann@server.test>',
    ' ;tag=a',
    't: sip:bo@server.test;tag=b',
    'i: one',
    'CSeq: 1 INVITE',
    'm: <sip:a,;?b@x.test>, "B, b" <sip:b@[::1]:5>;q=1 , sip:c@y.test',
    'Record-Route: <sip:p1;lr>,<sip:p2;lr>',
    'x: 90;refresher=UAS',
    'o: Refer;id=4',
    'r: <sip:x@y.test?Replaces=abc%3Bto-tag%3Dt1>',
    '',
    '',
  ) as IncomingRequest;
  // Three hops are sent, but a comma doesn't split Via: its two lines stay two values. Contact and
  // Record-Route below are split into their single entries.
  expect(message.getHeaders('via')).toHaveLength(2);
  expect([message.via_branch, message.from?.display_name, message.from_tag]).toEqual([
    'z9hG4bK1',
    'Ann of the House',
    'a',
  ]);
  expect([message.to?.uri.toString(), message.to_tag]).toEqual(['sip:bo@server.test', 'b']);
  // Commas inside angle brackets or quotes belong to the value, so only two of the four commas in
  // this Contact line separate entries.
  expect(message.getHeaders('contact')).toEqual(['<sip:a,;?b@x.test>', '"B, b" <sip:b@[::1]:5>;q=1', 'sip:c@y.test']);
  expect(message.parseHeader('contact', 1)?.uri.host).toBe('[::1]');
  expect(message.getHeaders('record-route')).toEqual(['<sip:p1;lr>', '<sip:p2;lr>']);
  // The refresher was sent in capitals and is given in lower case, as is the event name below.
  expect([message.session_expires, message.session_expires_refresher]).toEqual([90, 'uas']);
  expect([message.event?.event, message.event?.params.get('id')]).toEqual(['refer', '4']);
  // The escapes in a header of the address are kept; whoever uses the value has to decode it.
  expect(message.refer_to?.uri.getHeader('replaces')).toBe('abc%3Bto-tag%3Dt1');
});

// With a length of 5, two letters take 4 octets and the third would end at 6, so the cut falls
// after the second and never inside a letter. A length beyond the text isn't refused at this
// stage.
test.each([
  ['the octets that Content-Length counts', 'Content-Length: 5', 'жук и жаба', 'жу'],
  ['the whole rest when it says nothing', 'X: 1', 'жук', 'жук'],
  ['the whole rest when it promises more', 'Content-Length: 99', 'жук', 'жук'],
])('the body is %s', (_, line, sent, body) => {
  expect(parse('INFO sip:bo@me.invalid SIP/2.0', ...identity, line, '', sent)?.body).toBe(body);
});

// Each text breaks one rule of the frame: the first line, the end of the headers, the form of a
// line or a header that must be there.
test.each([
  ['no line end', 'INFO sip:bo@me.invalid SIP/2.0'],
  ['headers that never end', ['INFO sip:bo@me.invalid SIP/2.0', ...identity].join('\r\n')],
  ['another protocol', ['GET / HTTP/1.1', ...identity, '', ''].join('\r\n')],
  ['an address that is none of SIP', ['INFO tel:123 SIP/2.0', ...identity, '', ''].join('\r\n')],
  ['a header line without colon', ['INFO sip:bo@me.invalid SIP/2.0', ...identity, 'what', '', ''].join('\r\n')],
  ['no From', ['INFO sip:bo@me.invalid SIP/2.0', identity[0], ...identity.slice(2), '', ''].join('\r\n')],
])('a text with %s is no message', (_, text) => {
  expect(parseMessage(text, ua)).toBeUndefined();
});

// The numbers lie just past their ranges: 4294967296 is 2 to the power of 32, one more than 32
// bits hold, and 256 is one more than fits in an octet.
test.each([
  'Via: SIP/2.0 server.test',
  'From: "Ann <sip:ann@server.test>',
  'To: <sip:bo@server.test',
  'To: <sip:bo@server.test>;=x',
  'Record-Route: <sip:p1;lr>,',
  'Contact: <sip:a b@x.test>',
  'Content-Length: -1',
  'Content-Type: text',
  'CSeq: 4294967296 INFO',
  'Max-Forwards: 256',
  'Session-Expires: soon',
  'Replaces: abc;to-tag=1',
])('"%s" spoils the whole message', (line) => {
  // Only the first Via is looked at, so the bad one has to come first.
  expect(parse('INFO sip:bo@me.invalid SIP/2.0', line, ...identity, '', '')).toBeUndefined();
});

test('a value that turns out unreadable later leaves its place to the next', () => {
  // The identity headers bring the Via at index 0, so the unreadable one stands at index 1. It
  // gets through because the parser checks just the first.
  const message = request('Via: nonsense', 'Via: SIP/2.0/WSS other.test;branch=z9hG4bK2');
  // The failed read removes the value, so the same index gives the following Via on the second
  // call. Repeating a read is therefore not without effect.
  expect(message?.parseHeader('via', 1)).toBeUndefined();
  expect(message?.parseHeader('via', 1)?.branch).toBe('z9hG4bK2');
});

// Each of these would take minutes if some rule went back over what it has read.
describe('a megabyte of one thing is read in one go', () => {
  // The count is rounded up to reach at least a million characters: a piece of four characters is
  // repeated 250000 times.
  const many = (piece: string) => piece.repeat(Math.ceil(1_000_000 / piece.length));
  // Several cases end in something that breaks the rule, such as a lone equals sign after many
  // parameters. Failing at the very end is what would tempt a backtracking rule to try all the
  // shorter matches.
  test.each([
    ['blanks', `From: a${many(' ')}b`],
    ['folds', `From: a${many('\r\n ')}b`],
    ['backslashes', `From: "${many('\\')}`],
    ['parameters', `From: <sip:a@b>${many(';a=b')}=`],
    ['quoted parameters', `From: <sip:a@b>${many(';a="b"')}=`],
    ['contacts', `Contact: ${many('<sip:a@b>,')}`],
    ['address headers', `Refer-To: <sip:a@b?${many('a=b&')}>`],
    ['colons', `Call-ID: ${many(':')} `],
    ['commas', `Via: SIP/2.0/WSS a${many(',')}`],
    ['headers', many('X: y\r\n')],
    ['names', Array.from({ length: 100_000 }, (_, index) => `X-${index}: y`).join('\r\n')],
    ['lines without colon', many('x\r\n')],
    ['escapes', `Contact: <sip:${many('%ff')}@b>`],
  ])('%s', (_, lines) => {
    // Whether the message is accepted is left open, as the case is about the time it takes.
    const message = request(lines);
    // Reading what was let through must be as safe as checking it.
    for (const name of ['from', 'contact', 'refer-to'] as const) {
      if (message?.hasHeader(name)) message.parseHeader(name)?.uri.toString();
    }
  });
});

test('no damage makes it throw', () => {
  const text = [
    'INVITE sip:bo@me.invalid;transport=ws SIP/2.0',
    ...identity,
    'Contact: "A" <sip:a%20b:pw@[::1]:5060;lr?x=y>;q="1"',
    'WWW-Authenticate: Digest realm="a", qop="auth,auth-int"',
    'Content-Length: 3',
    '',
    'v=0',
  ].join('\r\n');
  // Each position in turn loses its character or has it replaced, so the damage reaches the first
  // line, each header and the body.
  for (let at = 0; at < text.length; at += 1) {
    // The lone surrogate is half a character, which strict URI encoding functions refuse with an
    // exception. The 400 nines exceed what a number can hold and become Infinity when converted.
    for (const put of ['', '"', '<', ';', '\r\n', '\0', '%', '\ud800', '9'.repeat(400)]) {
      const message = parseMessage(text.slice(0, at) + put + text.slice(at + 1), ua);
      // Many damaged texts are refused and give undefined. For the rest, the readers that work on
      // demand must hold out as well.
      for (const name of ['from', 'to', 'contact', 'www-authenticate', 'cseq'] as const) message?.parseHeader(name);
      message?.parseHeader('contact')?.toString();
      message?.parseHeader('contact')?.uri.user?.toString();
      message?.parseSDP();
    }
  }
});
