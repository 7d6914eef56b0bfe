import { expect, test, vi } from 'vitest';

import { Emitter } from '../emitter';
import { ChromiumSession, type SessionSurroundings } from './chromiumSession';
import type { ProtocolEvents, ProtocolSession } from './devToolsPipe';

function openSession() {
  const events = new Emitter<ProtocolEvents>();
  const orders: string[] = [];
  const send = async (method: string) => orders.push(method);
  const session = new ChromiumSession({
    pages: { origin: 'https://client.pelora' },
    browser: () => undefined,
    report: vi.fn(),
  } as unknown as SessionSurroundings);
  session.attach({ on: events.on.bind(events), send } as unknown as ProtocolSession, {} as never);
  const seen: string[] = [];
  session.onResponse('https://*/name', ({ setCookies }) => seen.push(...setCookies));
  orders.length = 0;
  const emit = (name: keyof ProtocolEvents, requestId: string, facts = {}) =>
    (events.emit as (name: string, event: object) => void)(name, { requestId, ...facts });
  return {
    orders,
    seen,
    ask: (id: string, path = 'name') =>
      emit('Network.requestWillBeSent', id, { request: { url: `https://conf.example/${path}`, method: 'GET' } }),
    answer: (id: string) => emit('Network.responseReceivedExtraInfo', id, { headers: { 'Set-Cookie': `id=${id}` } }),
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
  ask('3', 'other');
  expect(seen).toEqual(['id=1', 'id=2']);
});

test('the browser forgets what it has recorded after 1,000 requests, but not while a cookie is awaited', () => {
  const { ask, finish, orders } = openSession();
  const finishMany = (count: number) => Array.from({ length: count }, (_, at) => finish(`other ${at}`));
  finishMany(999);
  ask('1');
  finishMany(1);
  expect(orders).toEqual([]);
  finish('1');
  expect(orders).toEqual(['Network.disable', 'Network.enable']);
  finishMany(999);
  expect(orders).toHaveLength(2);
  // Its page is loaded anew, and its end is never told.
  ask('2');
  finishMany(1001);
  expect(orders).toHaveLength(4);
});
