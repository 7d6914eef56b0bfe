/*
 * Checks, from tables of cases, how raw player errors are translated, how a slider value turns
 * into the text for the delay, and which buffered range counts for a playback position.
 */
import { expect, test } from 'vitest';

import { toHlsPlayerError } from './hlsPlayerError';
import { formatPlaybackTime, getBufferedEnd, SLIDER_TIME_SCALE } from './playbackTime';

test.each([
  ['networkError', 'fragLoadError', 'NETWORK_ERROR', false, 'fragment loading failed because of a network error'],
  ['mediaError', 'levelEmptyError', 'MEDIA_ERROR', true, 'manifest parsing failed to find proper content'],
  ['muxError', 'somethingNew', 'UNKNOWN_ERROR', false, 'no details are available for this error'],
])('%s with %s becomes %s', (type, details, ...expected) => {
  const error = toHlsPlayerError({ type, details });
  expect([error.cause, error.fatal, error.details]).toEqual(expected);
});

// Fractions of a second are cut off, so 59.9 gives 59, and minutes run on past an hour: 3600 gives
// 60:00.
test.each([
  [0, '00:00'],
  [59.9, '-00:59'],
  [83.5, '-01:23'],
  [3600, '-60:00'],
])('%d s behind the live edge is shown as %s', (seconds, text) => {
  expect(formatPlaybackTime(seconds * SLIDER_TIME_SCALE)).toBe(text);
});

test.each([
  [15, 10],
  [20.4, 30],
  [19, 10],
])('at %d s the stream is loaded up to %d s', (currentTime, end) => {
  // At 19 the second range, whose start rounds down to 20, doesn't match yet, so the end of the
  // first is returned although it lies behind the position.
  const ranges = [
    [0, 10],
    [20.4, 30],
  ];
  const buffered = {
    length: 2,
    start: (index: number) => ranges[index]![0]!,
    end: (index: number) => ranges[index]![1]!,
  };
  expect(getBufferedEnd({ buffered, currentTime })).toBe(end);
});
