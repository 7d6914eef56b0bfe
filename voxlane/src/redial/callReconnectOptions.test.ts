/*
 * Checks what the redial does by default: how long it pauses between attempts and which ends of a
 * call it takes for a fault of the network. Each test resolves the options with little or nothing
 * set, so a changed default shows up here.
 */
import { computeBackoff, type Jitter } from '@pelora/timeout-requester';
import { expect, test } from 'vitest';

import { readDisconnectCause } from '../api/disconnectCause';
import type { CallEnd } from '../bus/callEvents';
import { createRequest } from '../testing/createRequest';
import { resolveCallReconnectOptions } from './callReconnectOptions';

test.each<[Jitter, number, number]>([
  ['equal', 0, 500],
  ['equal', 0.5, 750],
  ['full', 0.5, 500],
  ['none', 0.5, 1000],
])('the jitter "%s" with a chance of %d makes of a second %d ms', (jitter, chance, ms) => {
  // For 1000 ms and a chance of 0.5, 'equal' keeps one half and draws from the other, 500 + 250,
  // while 'full' draws from the whole.
  expect(computeBackoff(1, resolveCallReconnectOptions({ jitter }), chance)).toBe(ms);
});

test('the pauses double up to half a minute', () => {
  const options = resolveCallReconnectOptions({ jitter: 'none' });
  // Attempt 5 gives 1000 × 2^4 = 16000; attempt 6 would give 32000 and is cut to 30000. Attempt
  // 2000 shows that a huge power also ends at the cap.
  expect([0, 1, 2, 5, 6, 2000].map((attempt) => computeBackoff(attempt, options))).toEqual([
    1000, 1000, 2000, 16_000, 30_000, 30_000,
  ]);
});

test.each<[CallEnd['originator'], CallEnd['cause'], boolean]>([
  ['remote', 'Request Timeout', true],
  ['system', 'Connection Error', true],
  ['local', 'Connection Error', false],
  ['local', 'RTP Timeout', true],
  ['system', 'Internal Error', true],
  ['remote', 'Internal Error', false],
  ['remote', 'Terminated', false],
  ['remote', 'Busy', false],
])('an end by "%s" with "%s" is the fault of the network: %s', (originator, cause, isFailure) => {
  expect(resolveCallReconnectOptions({}).isNetworkFailure({ originator, cause, message: null })).toBe(isFailure);
});

test.each([
  ['a person has sent', {}, false],
  ['says that no media came', { Reason: 'SIP ;cause=408; text="RTP Timeout"' }, true],
  ['says so beside another number', { Reason: 'Q.850;cause=102, SIP;cause=408' }, true],
  ['tells of another trouble', { Reason: 'SIP;cause=500;text="408"' }, false],
  ['numbers its causes in another way', { Reason: 'Q.850;cause=408' }, false],
  ['is the will of the server', { Reason: 'SIP;cause=408', 'X-PELORA-DISCONNECT-CAUSE': '1003' }, false],
])('a BYE that %s is the fault of the network: %s', (_, headers, isFailure) => {
  const end: CallEnd = { originator: 'remote', cause: 'Terminated', message: createRequest(headers, 'BYE') };
  // In the last row the server's own cause outweighs the 408 beside it.
  expect(resolveCallReconnectOptions({}).isNetworkFailure(readDisconnectCause(end))).toBe(isFailure);
});
