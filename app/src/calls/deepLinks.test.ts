/*
 * Runs callWhenConnected against hand-made ports on fake time and records the outcome in one list,
 * `events`. A link stands there once its call is placed, 'told' once the user has seen the error,
 * and 'given up' once the promise rejects. The tests follow a link, change the connection, the
 * settings or the clock, and compare the list, so the order of entries counts too.
 */
import { OfferRequestEmitter } from '@pelora/framework';
import { observable, runInAction } from 'mobx';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { readDialedValue } from '../dialing';
import { callWhenConnected } from './deepLinks';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** An account at conf.example.org, whose server is away until `connect`. */
function startAway() {
  const settings = observable({
    currentProfileId: 'anna',
    sipServerUrl: 'conf.example.org',
    isReadyForRegistration: true,
  });
  // Observable, because the wait looks again only when something observable that it has read
  // changes.
  const isConnected = observable.box(false);
  const newCalls = new OfferRequestEmitter();
  const events: string[] = [];
  const ports = {
    connectionSettingsStore: settings,
    signalizatorCancelGroupCall: newCalls,
    // As while a broken call waits for the network.
    getUserState: () => ({
      hasFurtherConnected: () => true,
      getConnectionSnapshot: () => ({
        state: isConnected.get() ? 'connection:established' : 'connection:disconnected',
      }),
    }),
    readDialedValue,
    callErrors: { callIsNotAvailable: { show: async () => events.push('told') } },
  } as unknown as Parameters<typeof callWhenConnected>[2];
  return {
    settings,
    newCalls,
    events,
    connect: () => runInAction(() => isConnected.set(true)),
    // A rejection becomes an entry, so awaiting the result never throws, whichever way the wait
    // ends.
    follow: (link: string) =>
      callWhenConnected(link, async () => void events.push(link), ports).catch(() => events.push('given up')),
  };
}

// Letter case, a port and a dot after the host make no other server; a bare number means the
// account's own.
test.each([
  ['3001', true],
  ['3001@Conf.example.org:443', true],
  ['https://conf.example.org./client?conference=3001', true],
  ['3001@elsewhere.example', false],
  ['https://elsewhere.example/client?conference=3001', false],
])('the call to %s waits for the account: %s', async (link, waits) => {
  const { events, follow, connect } = startAway();
  const call = follow(link);
  // Checked before any await: a call that needs no wait is placed synchronously, within `follow`.
  expect(events).toEqual(waits ? [] : [link]);
  connect();
  await call;
  expect(events).toEqual([link]);
});

test('a guest waits for no account', () => {
  const { events, follow, settings } = startAway();
  runInAction(() => (settings.isReadyForRegistration = false));
  void follow('3001@conf.example.org');
  expect(events).toEqual(['3001@conf.example.org']);
});

type Away = ReturnType<typeof startAway>;

test.each<[string, (away: Away) => unknown, string[]]>([
  ['new calls are given up', ({ newCalls }) => newCalls.offerRequest(), ['given up']],
  ['another profile is chosen', ({ settings }) => runInAction(() => (settings.currentProfileId = 'b')), ['given up']],
  ['another link is followed', ({ follow }) => void follow('3002'), ['given up', '3002']],
  ['five minutes have passed', () => vi.advanceTimersByTimeAsync(5 * 60_000), ['told', 'given up']],
  [
    'the computer has slept',
    () => {
      // The timers stood still.
      vi.setSystemTime(Date.now() + 8 * 3_600_000);
      // One second is enough, since the limit is compared with the clock and not counted in ticks.
      return vi.advanceTimersByTimeAsync(1000);
    },
    ['told', 'given up'],
  ],
])('a link is not called any more once %s', async (_, happen, expected) => {
  const away = startAway();
  const call = away.follow('3001');
  await happen(away);
  await call;
  // Connecting after the end shows that the dropped link stays dropped, while 3002, still waiting,
  // now goes through.
  away.connect();
  await vi.advanceTimersByTimeAsync(0);
  expect(away.events).toEqual(expected);
});
