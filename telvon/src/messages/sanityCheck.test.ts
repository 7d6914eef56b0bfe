/*
 * Checks which parsed messages are let through to the user agent, which are dropped in silence and
 * which get a refusal. The invite helper writes a sound message with single fields exchanged, and
 * check parses it and gives the verdict together with the first line of an answer, if there was
 * one. The last test shares one user agent between calls, because there the verdict depends on
 * what it has received before.
 */
import { expect, test } from 'vitest';

import { FakeUserAgent } from '../testing/fakeUserAgent';
import { InviteServerTransaction } from '../transactions/inviteServerTransaction';
import type { IncomingRequest } from './incomingMessage';
import { parseMessage } from './parseMessage';
import { sanityCheck } from './sanityCheck';

const fields = { to: '<sip:bo@server.test>', callId: 'one', cseq: '7 INVITE', branch: 'z9hG4bK1', extra: '' };

function invite(changes: Partial<typeof fields> = {}, firstLine = 'INVITE sip:bo@me.invalid SIP/2.0'): string {
  // Fields that aren't named keep their defaults. The body is one letter of two octets, against
  // which the cases set their Content-Length.
  const { to, callId, cseq, branch, extra } = { ...fields, ...changes };
  return [
    firstLine,
    `Via: SIP/2.0/WSS a.test;branch=${branch}`,
    'From: <sip:ann@server.test>;tag=a',
    `To: ${to}`,
    `Call-ID: ${callId}`,
    `CSeq: ${cseq}${extra && `\r\n${extra}`}`,
    '',
    'ж',
  ].join('\r\n');
}

/** What the check says, and the first line of its answer. */
function check(text: string, ua = new FakeUserAgent()) {
  // Answers of an earlier check with the same user agent would otherwise be taken for the answer
  // to this one.
  ua.transport.sent.length = 0;
  const isFit = sanityCheck(parseMessage(text, ua)!, ua, ua.transport);
  return [isFit, ua.transport.sent[0]?.split('\r\n', 1)[0]];
}

// A Call-ID with the user agent's own prefix means a loop only while To has no tag; with one, the
// request belongs to a dialog. Faulty responses and a faulty ACK are dropped without an answer, as
// SIP allows none to them. A response with two Via headers is meant for the hop behind this one.
test.each([
  ['a sound INVITE', invite(), [true, undefined]],
  ['a sips address', invite({ to: '<sips:bo@server.test>' }), [false, 'SIP/2.0 416 Unsupported URI Scheme']],
  ['a request of this very user agent', invite({ callId: 'mine!abc' }), [false, 'SIP/2.0 482 Loop Detected']],
  ['one of its dialogs', invite({ callId: 'mine!abc', to: '<sip:bo@server.test>;tag=b' }), [true, undefined]],
  ['a body as long as promised', invite({ extra: 'Content-Length: 2' }), [true, undefined]],
  ['a body cut short', invite({ extra: 'Content-Length: 3' }), [false, 'SIP/2.0 400 Bad Request']],
  ['two methods', invite({ cseq: '7 BYE' }), [false, 'SIP/2.0 400 Bad Request']],
  ['a faulty ACK', invite({ cseq: '7 BYE' }, 'ACK sip:bo@me.invalid SIP/2.0'), [false, undefined]],
  ['a response', invite({}, 'SIP/2.0 200 OK'), [true, undefined]],
  ['a response cut short', invite({ extra: 'Content-Length: 3' }, 'SIP/2.0 200 OK'), [false, undefined]],
  [
    'a response for somebody behind',
    invite({ extra: 'Via: SIP/2.0/WSS b.test' }, 'SIP/2.0 200 OK'),
    [false, undefined],
  ],
])('%s', (_, text, outcome) => {
  expect(check(text)).toEqual(outcome);
});

test('the bare refusal has a To tag and no Content-Length', () => {
  const ua = new FakeUserAgent();
  check(invite({ to: '<sips:bo@server.test>' }), ua);
  expect(ua.transport.sent[0]).toMatch(/\r\nTo: <sips:bo@server.test>;tag=\w+\r\n/);
  // The second line break follows CSeq directly, which shows that it is the last header and that
  // no body comes after it.
  expect(ua.transport.sent[0]).toMatch(/\r\nCSeq: 7 INVITE\r\n\r\n$/);
});

test('an INVITE that came before is dropped, and one that came by another way refused', () => {
  const ua = new FakeUserAgent();
  const request = parseMessage(invite(), ua) as IncomingRequest;
  // Creating the transaction is enough to make the user agent remember this INVITE for the checks
  // below.
  const transaction = new InviteServerTransaction(ua, ua.transport, request);
  expect(check(invite(), ua)).toEqual([false, undefined]);
  // Call-ID, From tag and CSeq are those of the known INVITE but the branch differs, so it has
  // come by a second path. With CSeq 8 it is a new request and passes.
  expect(check(invite({ branch: 'z9hG4bK2' }), ua)).toEqual([false, 'SIP/2.0 482 Loop Detected']);
  expect(check(invite({ branch: 'z9hG4bK2', cseq: '8 INVITE' }), ua)).toEqual([true, undefined]);
  transaction.onTransportError();
});
