/*
 * Drives a RequestSender against a fake user agent and looks at what goes out and what the caller
 * hears. send() starts one request and collects the callbacks in `events`; answer() plays the
 * server, and its text is parsed and handed to the sender's current transaction. The tests cover
 * the second request after a challenge, the end of the attempts, a token in place of the digest,
 * and a user agent that has stopped.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import { OutgoingRequest } from '../messages/outgoingRequest';
import { parseMessage } from '../messages/parseMessage';
import { URI } from '../messages/uri';
import { FakeUserAgent } from '../testing/fakeUserAgent';
import { USER_AGENT_STATUS, type UserAgentOptions } from '../userAgentServices';
import { RequestSender } from './requestSender';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => vi.useRealTimers());

const CHALLENGE = 'Digest realm="r", nonce="n"';

function send(method: string, options: Partial<UserAgentOptions> = { password: 'secret' }, isStopped = false) {
  const ua = new FakeUserAgent(options);
  if (isStopped) ua.status = USER_AGENT_STATUS.STATUS_USER_CLOSED;
  const events: unknown[] = [];
  const request = new OutgoingRequest(method, URI.parse('sip:bo@server.test')!, ua, { cseq: 1 });
  const sender = new RequestSender(ua, request, {
    onReceiveResponse: ({ status_code }) => events.push(status_code),
    onTransportError: () => events.push('transport error'),
    // Notes how many requests were out at the moment of the call: "sent 1" shows that the caller
    // learns the new number before the second request leaves.
    onAuthenticated: ({ cseq }) => events.push(`again ${cseq}, sent ${ua.transport.sent.length}`),
  });
  sender.send();
  ua.transport.ondata = (text) => {
    const response = parseMessage(text as string, ua) as IncomingResponse;
    // Read anew for each answer, so that one arriving after a challenge goes to the transaction of
    // the repeated request.
    const { clientTransaction } = sender;
    if (clientTransaction && 'receiveResponse' in clientTransaction) clientTransaction.receiveResponse(response);
  };
  const requests = () => ua.transport.sent.map((text) => parseMessage(text, ua) as IncomingRequest);
  return { ua, events, requests, answer: ua.transport.answer.bind(ua.transport) };
}

test('a challenge is answered with a new request, one number higher and with a branch of its own', () => {
  const { ua, events, requests, answer } = send('REGISTER');
  answer('401 Who?', [`WWW-Authenticate: ${CHALLENGE}`]);
  const [first, second] = requests();
  expect([second?.getHeader('cseq'), second?.call_id, second?.from_tag]).toEqual([
    '2 REGISTER',
    first?.call_id,
    first?.from_tag,
  ]);
  expect(second?.via_branch).not.toBe(first?.via_branch);
  expect(second?.getHeader('authorization')).toMatch(/^Digest algorithm=MD5, username="2001", realm="r"/);
  answer('200 OK');
  expect(events).toEqual(['again 2, sent 1', 200]);
  // Realm and HA1 are kept together in the configuration, because an HA1 is of use for its own
  // realm alone.
  expect(ua.configuration).toMatchObject({ realm: 'r', ha1: expect.stringMatching(/^[0-9a-f]{32}$/) });
});

// One entry of `challenges` is one 407. The first is answered, a second without "stale" ends it at
// 2 requests; "stale=true" earns one more try, but the next stale answer does not, which makes 3.
// SHA-256 is refused at once, so the first request stays the only one.
test.each([
  ['a refused answer', ['', ''], 2],
  ['a nonce too old', ['', ', stale=true', ', stale=TRUE'], 3],
  ['an algorithm unknown here', [', algorithm=SHA-256'], 1],
])('%s ends the attempts', (_, challenges, sent) => {
  const { events, requests, answer } = send('MESSAGE');
  for (const more of challenges) answer('407 Who?', [`Proxy-Authenticate: ${CHALLENGE}${more}`]);
  expect([requests().length, events.at(-1)]).toEqual([sent, 407]);
  if (sent > 1) expect(requests().at(-1)?.hasHeader('proxy-authorization')).toBe(true);
  // The challenge offers no qop, so the header carries no count, even on the third request.
  if (sent > 2) expect(requests().at(-1)?.getHeader('proxy-authorization')).not.toContain('nc=');
});

test.each([
  ['no challenge', { password: 'x' }, []],
  ['no credentials', {}, [`WWW-Authenticate: ${CHALLENGE}`]],
])('with %s the 401 goes to the caller', (_, options, lines) => {
  const { events, answer } = send('MESSAGE', options);
  answer('401 Who?', lines);
  expect(events).toEqual([401]);
});

// The password is set as well, which shows that the token wins over it. The 401 still leads to one
// repeated request.
test('a token takes the place of the digest, also in the second request', () => {
  const { requests, answer } = send('MESSAGE', { authorization_jwt: 'Bearer token', password: 'x' });
  answer('401 Who?', [`WWW-Authenticate: ${CHALLENGE}`]);
  expect(requests().map((request) => request.getHeader('authorization'))).toEqual(['Bearer token', 'Bearer token']);
});

// BYE and ACK still go out, since they finish what is already under way; the other two would begin
// something new and fail without touching the transport.
test.each([
  ['OPTIONS', ['transport error'], 0],
  ['INVITE', ['transport error'], 0],
  ['BYE', [], 1],
  ['ACK', [], 1],
])('of a stopped user agent, %s gives %j', (method, expected, sent) => {
  const { ua, events } = send(method, {}, true);
  expect([events, ua.transport.sent.length]).toEqual([expected, sent]);
});
