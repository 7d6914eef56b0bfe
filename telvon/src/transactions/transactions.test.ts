/*
 * Drives client and server transactions against a fake user agent under fake timers, and checks
 * what they send, what they report and when they leave the registry. `send` starts a client
 * transaction and returns a way to feed it answers, while `receive` builds the request that a
 * server transaction or `checkTransaction` is given. Reports from client transactions end up in
 * the shared `events`, sent text in `ua.transport.sent`. Both start empty for each test, so
 * expectations can name whole lists. Time moves only when a test advances it, which lets limits be
 * checked to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import { OutgoingRequest } from '../messages/outgoingRequest';
import { parseMessage } from '../messages/parseMessage';
import { URI } from '../messages/uri';
import { FakeUserAgent } from '../testing/fakeUserAgent';
import { checkTransaction } from './checkTransaction';
import { InviteClientTransaction } from './inviteClientTransaction';
import { InviteServerTransaction } from './inviteServerTransaction';
import { NonInviteClientTransaction } from './nonInviteClientTransaction';
import { NonInviteServerTransaction } from './nonInviteServerTransaction';
import { Status } from './transaction';

let ua: FakeUserAgent;
let events: unknown[];

beforeEach(() => {
  vi.useFakeTimers();
  ua = new FakeUserAgent();
  events = [];
});
afterEach(() => vi.useRealTimers());

/**
 * Sums the sizes of the four registry maps. Zero means that ended transactions have also taken
 * themselves out, not just changed their state.
 */
const live = () => Object.values(ua._transactions).reduce((count, { size }) => count + size, 0);
const sentLines = () => ua.transport.sent.map((text) => text.split('\r\n', 1)[0]);

/**
 * `events` is looked up at the time of the call, so this one object keeps working after
 * `beforeEach` has put a new array in place.
 */
const handlers = {
  onRequestTimeout: () => events.push('timeout'),
  onTransportError: () => events.push('transport error'),
  onReceiveResponse: ({ status_code }: IncomingResponse) => events.push(status_code),
};

/** A sent request with its transaction, and a way to answer it. */
function send(method: string, timeout?: number) {
  // The route set is there for the ACK test below, which expects the same Route header on the ACK.
  const request = new OutgoingRequest(method, URI.parse('sip:bo@server.test')!, ua, { route_set: ['<sip:p;lr>'] });
  const transaction =
    method === 'INVITE'
      ? new InviteClientTransaction(ua, ua.transport, request, handlers)
      : new NonInviteClientTransaction(ua, ua.transport, request, handlers, timeout);
  transaction.send();
  // The parsed answer goes straight to this transaction, with no lookup by branch. `ondata` is set
  // anew on each call, so with two transactions in one test the answer reaches the one it was
  // asked for, though the text is always made from the first message sent.
  const answer = (code: number) => {
    ua.transport.ondata = (text) => transaction.receiveResponse(parseMessage(text as string, ua) as IncomingResponse);
    ua.transport.answer(`${code} Whatever`, [], ua.transport.sent[0]);
  };
  return { transaction, answer };
}

/**
 * The branch is the same unless given. Two calls with one method therefore stand for a repeated
 * request, and an ACK or CANCEL made this way belongs to the INVITE made before it.
 */
function receive(method: string, branch = 'z9hG4bK1'): IncomingRequest {
  const lines = [
    `${method} sip:me@me.invalid SIP/2.0`,
    `Via: SIP/2.0/WSS a.test;branch=${branch}`,
    'From: <sip:ann@server.test>;tag=a',
    'To: <sip:me@server.test>',
    'Call-ID: one',
    `CSeq: 7 ${method}`,
  ];
  // The two empty strings yield the blank line that ends the headers.
  const request = parseMessage([...lines, '', ''].join('\r\n'), ua) as IncomingRequest;
  request.transport = ua.transport;
  return request;
}

// 32,000 is 64 * T1 with T1 = 500. It holds when no time-out is given and also for -1, while
// 10,000 replaces it. Stopping one millisecond short first proves that nothing is reported early.
test.each([
  ['OPTIONS', 10_000, 10_000],
  ['OPTIONS', undefined, 32_000],
  ['OPTIONS', -1, 32_000],
  ['INVITE', undefined, 32_000],
])('%s with a time-out of %j is given up after %i ms', (method, timeout, patience) => {
  const { transaction } = send(method, timeout);
  vi.advanceTimersByTime(patience - 1);
  expect(events).toEqual([]);
  vi.advanceTimersByTime(1);
  expect([events, transaction.state, live()]).toEqual([['timeout'], Status.TERMINATED, 0]);
});

test('a request is answered once; 408 counts as silence', () => {
  const { answer } = send('OPTIONS');
  // 100 is provisional and leaves the request open, 404 is final, so the 200 after it is dropped.
  for (const code of [100, 404, 200]) answer(code);
  expect(events).toEqual([100, 404]);
  // Fires whatever is still pending: a request-timeout timer that outlived the 404 would add a
  // third event here.
  vi.runAllTimers();
  expect([events.length, live()]).toEqual([2, 0]);
  send('OPTIONS').answer(408);
  expect(events.at(-1)).toBe('timeout');
});

test('who watches a transaction hears of the change before the answer is handed on', () => {
  const { transaction, answer } = send('OPTIONS');
  // `setState` emits synchronously, so a watcher that reads `state` in its listener sees the new
  // one, and does so before `onReceiveResponse` runs.
  transaction.on('stateChanged', () => events.push(`state ${transaction.state}`));
  answer(200);
  expect(events).toEqual([`state ${Status.COMPLETED}`, 200]);
});

test('without a connection a request fails at once', () => {
  ua.transport.isOpen = false;
  send('OPTIONS');
  send('INVITE');
  // One report per request, and no timer may stay behind, or a time-out would follow the transport
  // error later.
  expect([events, live(), vi.getTimerCount()]).toEqual([['transport error', 'transport error'], 0, 0]);
});

test.each(['OPTIONS', 'INVITE'])('an answered %s does not fail any more', (method) => {
  const { transaction, answer } = send(method);
  answer(404);
  // The caller already has its 404 as the outcome. A late transport error may end the transaction
  // but must not report a second outcome.
  transaction.onTransportError();
  expect([events, live()]).toEqual([[404], 0]);
});

test('a refused INVITE is acknowledged each time, but refused only once', () => {
  const { answer } = send('INVITE');
  answer(486);
  answer(486);
  // The first line sent is the INVITE, so `slice(1)` leaves the two ACKs. The second 486 brings
  // another ACK but no second event.
  expect([events, sentLines().slice(1)]).toEqual([[486], Array(2).fill('ACK sip:bo@server.test SIP/2.0')]);
  const [invite, ack] = ua.transport.sent.map((text) => parseMessage(text, ua) as IncomingRequest);
  // An ACK for a refusal belongs to the INVITE's own transaction: it repeats branch and CSeq
  // number, and takes the To tag from the answer.
  expect(ack).toMatchObject({ via_branch: invite!.via_branch, cseq: invite!.cseq, to_tag: 'far' });
  expect(ack?.getHeaders('route')).toEqual(['<sip:p;lr>']);
  vi.runAllTimers();
  expect(live()).toBe(0);
});

test('a repeated 200 to an INVITE reaches the session again, for 32 s', () => {
  const { answer } = send('INVITE');
  answer(200);
  // The first 200 starts TIMER_M, 64 * 500 = 32,000 ms. A repeat at 31,999 still gets through. It
  // doesn't extend the period, so one millisecond later the transaction is gone and the third 200
  // is ignored.
  vi.advanceTimersByTime(31_999);
  answer(200);
  vi.advanceTimersByTime(1);
  answer(200);
  expect([events, live()]).toEqual([[200, 200], 0]);
});

test('an INVITE can be taken back only while the other side rings', () => {
  const { transaction, answer } = send('INVITE');
  // Nothing has been heard from the other side yet, so this call sends no CANCEL, neither now nor
  // once the 180 arrives. Only the second call shows up in the sent lines.
  (transaction as InviteClientTransaction).cancel('SIP ;cause=603');
  answer(180);
  (transaction as InviteClientTransaction).cancel('SIP ;cause=603');
  const cancel = parseMessage(ua.transport.sent.at(-1)!, ua) as IncomingRequest;
  expect(sentLines()).toEqual(['INVITE sip:bo@server.test SIP/2.0', 'CANCEL sip:bo@server.test SIP/2.0']);
  expect([cancel.via_branch, cancel.getHeader('reason')]).toEqual([transaction.id, 'SIP ;cause=603']);
  transaction.onTransportError();
});

test('a ringing INVITE waits for ever, but only 32 s when its connection was lost', () => {
  const { transaction, answer } = send('INVITE');
  answer(180);
  // One hour, far beyond the 32 s that an INVITE without any answer gets: the 180 has lifted that
  // limit.
  vi.advanceTimersByTime(3_600_000);
  expect([events, transaction.state]).toEqual([[180], Status.PROCEEDING]);
  (transaction as InviteClientTransaction).handleConnectionLoss();
  vi.advanceTimersByTime(32_000);
  expect([events, live()]).toEqual([[180, 'timeout'], 0]);

  const answered = send('INVITE');
  answered.answer(180);
  (answered.transaction as InviteClientTransaction).handleConnectionLoss();
  // A sign of life takes back the limit set by the loss, so the 60 s that follow, nearly twice 32
  // s, do no harm.
  answered.answer(180); // over the next connection
  vi.advanceTimersByTime(60_000);
  expect(answered.transaction.state).toBe(Status.PROCEEDING);
  (answered.transaction as InviteClientTransaction).handleConnectionLoss();
  answered.answer(200);
  vi.advanceTimersByTime(31_999);
  expect(answered.transaction.state).toBe(Status.ACCEPTED);
});

test('a received request gets 100 and one final answer', () => {
  const transaction = new NonInviteServerTransaction(ua, ua.transport, receive('OPTIONS'));
  expect(checkTransaction(ua, receive('OPTIONS'))).toBe(true);
  const onSuccess = vi.fn();
  // 183 isn't sent, since a request other than INVITE gets no provisional answer but 100 here, and
  // 500 comes after the final 200. Just the 200 calls `onSuccess`, although each reply was given
  // it.
  for (const code of [183, 100, 200, 500]) transaction.request.reply(code, null, null, null, onSuccess);
  expect(sentLines()).toEqual(['SIP/2.0 100 Trying', 'SIP/2.0 200 OK']);
  expect(onSuccess).toHaveBeenCalledTimes(1);
  // `true` means the message was dealt with here. The repeated request is answered with the stored
  // 200. Once the transaction has ended, the same request yields `false` and counts as new.
  expect([checkTransaction(ua, receive('OPTIONS')), sentLines().at(-1)]).toEqual([true, 'SIP/2.0 200 OK']);
  vi.runAllTimers();
  expect([live(), checkTransaction(ua, receive('OPTIONS'))]).toEqual([0, false]);
});

test('a received INVITE keeps its caller informed until it is answered', () => {
  const { request } = new InviteServerTransaction(ua, ua.transport, receive('INVITE'));
  request.reply(180);
  // The provisional answer is repeated every 60,000 ms, so 120,000 ms add two to the first: three
  // 180s after the 100 sent on creation.
  vi.advanceTimersByTime(120_000);
  expect(sentLines()).toEqual(['SIP/2.0 100 Trying', ...Array(3).fill('SIP/2.0 180 Ringing')]);
  request.reply(200);
  request.reply(200);
  // The ACK for a 200 isn't the transaction's business and is passed on, unlike the ACK for a
  // refusal in the next test.
  expect(checkTransaction(ua, receive('ACK'))).toBe(false);
  vi.advanceTimersByTime(32_000);
  expect([sentLines().slice(4), live()]).toEqual([['SIP/2.0 200 OK', 'SIP/2.0 200 OK'], 0]);
});

test('the ACK for a refusal ends the INVITE; without one it ends after 32 s', () => {
  new InviteServerTransaction(ua, ua.transport, receive('INVITE', 'z9hG4bKa')).request.reply(486);
  new InviteServerTransaction(ua, ua.transport, receive('INVITE', 'z9hG4bKb')).request.reply(486);
  expect(checkTransaction(ua, receive('ACK', 'z9hG4bKa'))).toBe(true);
  // TIMER_I is 0 but still a timer, so the acknowledged INVITE goes only when the clock is run.
  // The other waits for TIMER_H, 32,000 ms.
  vi.advanceTimersByTime(0);
  expect(live()).toBe(1);
  vi.advanceTimersByTime(32_000);
  expect(live()).toBe(0);
});

test('an answer that can not be sent is reported and ends the transaction', () => {
  const requests = [
    new InviteServerTransaction(ua, ua.transport, receive('INVITE')).request,
    new NonInviteServerTransaction(ua, ua.transport, receive('OPTIONS')).request,
  ];
  // Closed only now, because creating the INVITE transaction already sends a 100.
  ua.transport.isOpen = false;
  const onFailure = vi.fn();
  for (const request of requests) request.reply(200, null, null, null, undefined, onFailure);
  expect([onFailure.mock.calls.length, live(), vi.getTimerCount()]).toEqual([2, 0, 0]);
});

test('a CANCEL is answered here, and handed on while its INVITE is unanswered', () => {
  expect([checkTransaction(ua, receive('CANCEL')), sentLines().at(-1)]).toEqual([
    true,
    'SIP/2.0 481 Call/Transaction Does Not Exist',
  ]);
  const { request } = new InviteServerTransaction(ua, ua.transport, receive('INVITE'));
  // `false` lets the CANCEL travel on so that the call can be ended, though its own 200 has been
  // sent. After the INVITE's final answer there is nothing left to cancel, and the result is
  // `true`.
  expect([checkTransaction(ua, receive('CANCEL')), sentLines().at(-1)]).toEqual([false, 'SIP/2.0 200 OK']);
  request.reply(200);
  expect(checkTransaction(ua, receive('CANCEL'))).toBe(true);
});
