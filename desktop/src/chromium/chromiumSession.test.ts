/*
 * Feeds a `ChromiumSession` made-up protocol events, without a browser, and checks what it makes
 * of their order. Each test opens a session of its own, emits requests, answers and ends through
 * it, and then compares either the cookies that the listener was told of or the commands that the
 * session sent.
 */
import { expect, test, vi } from 'vitest';

import { Emitter } from '../emitter';
import { ChromiumSession, type SessionSurroundings } from './chromiumSession';
import type { ProtocolEvents, ProtocolSession } from './devToolsPipe';

function openSession() {
  const events = new Emitter<ProtocolEvents>();
  const orders: string[] = [];
  // Records at once, so the tests needn't wait, yet returns a promise, because the session calls
  // `catch` on it.
  const send = async (method: string) => orders.push(method);
  const session = new ChromiumSession({
    pages: { origin: 'https://client.pelora' },
    // Without a browser the session sets no permissions.
    browser: () => undefined,
    report: vi.fn(),
  } as unknown as SessionSurroundings);
  session.attach({ on: events.on.bind(events), send } as unknown as ProtocolSession, {} as never);
  const seen: string[] = [];
  session.onResponse('https://*/name', ({ url, setCookies }) =>
    seen.push(...setCookies.map((text) => `${url} ${text}`)),
  );
  // Attaching and listening have already sent `Fetch.enable` and `Network.enable`. The array is
  // emptied, not replaced, as `send` holds on to it.
  orders.length = 0;
  const emit = (name: keyof ProtocolEvents, requestId: string, facts = {}) =>
    (events.emit as (name: string, event: object) => void)(name, { requestId, ...facts });
  return {
    orders,
    seen,
    ask: (id: string, address = 'conf.example/name', redirectHasExtraInfo = false) =>
      emit('Network.requestWillBeSent', id, {
        request: { url: `https://${address}`, method: 'GET' },
        redirectHasExtraInfo,
      }),
    // The status is part of the cookie, so one wrongly taken from a redirect would show up as
    // `id=1-302`.
    answer: (id: string, statusCode = 200) =>
      emit('Network.responseReceivedExtraInfo', id, {
        statusCode,
        headers: { 'Set-Cookie': `id=${id}-${statusCode}` },
      }),
    finish: (id: string) => emit('Network.loadingFinished', id),
  };
}

test('a cookie is seen whether the browser tells of its request or of the answer first', () => {
  const { ask, answer, finish, seen } = openSession();
  ask('1');
  answer('1');
  finish('1');
  answer('2');
  ask('2');
  answer('3');
  ask('3', 'conf.example/other');
  expect(seen).toEqual(['https://conf.example/name id=1-200', 'https://conf.example/name id=2-200']);
});

// "S" is the request to the stranger, "R" its redirect, "N" the next request and "A" its answer.
test.each(['SRNA', 'SNRA', 'SRAN', 'RSNA', 'RSAN'])(
  'a server that redirects plants no cookie elsewhere and gets none, if the browser tells of %s',
  (order) => {
    for (const stranger of ['stranger.example/name', 'stranger.example/other']) {
      const { ask, answer, seen } = openSession();
      const steps: Record<string, () => void> = {
        S: () => ask('1', stranger),
        R: () => answer('1', 302),
        N: () => ask('1', 'conf.example/name', true),
        A: () => answer('1'),
      };
      for (const step of order) steps[step]?.();
      // With "SRAN", R raises the count of redirects to 1, so A's cookie is held until N lowers it
      // to 0.
      expect(seen).toEqual(['https://conf.example/name id=1-200']);
    }
  },
);

test('the browser forgets what it has recorded after 1,000 requests, but not while a cookie is awaited', () => {
  const { ask, finish, orders } = openSession();
  const finishMany = (count: number) => Array.from({ length: count }, (_, at) => finish(`other ${at}`));
  finishMany(999);
  ask('1');
  finishMany(1);
  expect(orders).toEqual([]);
  // This is end 1,001, and nothing is awaited any more, so the limit is back at 1,000.
  finish('1');
  expect(orders).toEqual(['Network.disable', 'Network.enable']);
  finishMany(999);
  expect(orders).toHaveLength(2);
  // Its page is loaded anew, and its end is never told.
  ask('2');
  // 999 ends are already counted, and 1,001 more make 2,000, the limit while a request is awaited.
  finishMany(1001);
  expect(orders).toHaveLength(4);
});
