import { expect, test } from 'vitest';

import type { CallEnd } from '../bus/callEvents';
import { computeBackoff, type Jitter, resolveCallReconnectOptions } from './callReconnectOptions';

test.each<[Jitter, number, number]>([
  ['equal', 0, 500],
  ['equal', 0.5, 750],
  ['full', 0.5, 500],
  ['none', 0.5, 1000],
])('the jitter "%s" with a chance of %d makes of a second %d ms', (jitter, chance, ms) => {
  expect(computeBackoff(1, resolveCallReconnectOptions({ jitter }), chance)).toBe(ms);
});

test('the pauses double up to half a minute', () => {
  const options = resolveCallReconnectOptions({ jitter: 'none' });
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
