/*
 * Checks the header's text helpers as pure functions, with a hand-made call object and fixed
 * times, so neither a server nor a clock is needed. The cases sit on the borders where the result
 * changes.
 */
import { expect, test } from 'vitest';

import type { ConnectionPublicState } from '../../connection';
import { formatElapsed, getCallTarget, isNearStop } from './callTexts';

// Each row gives a label, what the call reports, the expected `shownNumber` and the expected
// `contactKey`. The configured server is 'own', so '3001' on 'far' keeps its server in the contact
// key, while on 'own' it is dropped. In a conference the room is shown, but the contact is found
// by the number.
test.each([
  ['a conference', { room: '3002', number: '77' }, '3002@own', '77'],
  ['a person', { room: 'p2p', number: '1002', isPeerToPeer: true }, '1002@own', '1002'],
  ['a waiting room', { room: 'purgatory', number: '3002' }, '3002@own', '3002'],
  ['another server', { number: '3001', server: 'far' }, '3001@far', '3001@far'],
  ['an address alone', { server: 'far' }, 'far', 'far'],
  ['a broken call, which is placed again', { redialed: '3001' }, '3001@own', '3001'],
  ['who is called once the connection stands', { later: '3001', server: '' }, '3001', '3001'],
] as [
  string,
  Partial<Record<'room' | 'number' | 'server' | 'redialed' | 'later', string>> & { isPeerToPeer?: boolean },
  string,
  string,
][])(
  'the header names %s',
  (_, { room, number, server = 'own', redialed, later, isPeerToPeer = false }, shownNumber, contactKey) => {
    // Fields that a row omits come back undefined, which sends the lookup on from the number to
    // the redialed one and then to the later one.
    const call = {
      getRoom: () => room,
      getNumber: () => number,
      getNumberToCallLater: () => later,
      getCallReconnectSnapshot: () =>
        ({ context: { parameters: { number: redialed } } }) as ReturnType<
          ConnectionPublicState['getCallReconnectSnapshot']
        >,
      getSipServerUrl: () => server,
      hasPeerToPeerCall: () => isPeerToPeer,
    };
    expect(getCallTarget(call, 'own')).toEqual({ shownNumber, contactKey });
  },
);

test('a duration drops fractions and never caps its hours', () => {
  // 307,999 ms are cut to 307 s, which is 5 min 7 s. 90,001 s are 25 h and 1 s.
  expect([0, 307_999, 90_001_000].map(formatElapsed)).toEqual(['0:00:00', '0:05:07', '25:00:01']);
});

test('the countdown begins ten minutes before the stop, and goes on after it', () => {
  // At 399,999 there are 600,001 ms left, one too many; at 400,000 exactly 600,000 are left, which
  // counts.
  const stop = 1_000_000;
  expect([399_999, 400_000, 2_000_000].map((now) => isNearStop(stop, now))).toEqual([false, true, true]);
  expect(isNearStop(0, 400_000)).toBe(false);
});
