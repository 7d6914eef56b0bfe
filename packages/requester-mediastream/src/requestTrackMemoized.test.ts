/*
 * Checks when `RequestTrackMemoized` leaves out a request, by counting the calls that reach the
 * wrapped function. A first request sets what is remembered, and later ones vary the track or the
 * size.
 */
import { expect, test, vi } from 'vitest';

import { RequestTrackMemoized } from './index';

type Parameters = { track?: MediaStreamTrack; size: { width: number } };

/**
 * Only the id and `readyState` are needed, as the memo compares nothing else of a track.
 */
const createTrack = (id: string, readyState = 'live') => ({ id, readyState }) as MediaStreamTrack;

test.each<{ case: string; next: Parameters; isSkipped: boolean }>([
  { case: 'the same', next: { track: createTrack('result'), size: { width: 1 } }, isSkipped: true },
  { case: 'another size', next: { track: createTrack('result'), size: { width: 2 } }, isSkipped: false },
  { case: 'another track', next: { track: createTrack('other'), size: { width: 1 } }, isSkipped: false },
  { case: 'no track', next: { size: { width: 1 } }, isSkipped: false },
  { case: 'an ended track', next: { track: createTrack('result', 'ended'), size: { width: 1 } }, isSkipped: false },
])('a second request with $case', async ({ next, isSkipped }) => {
  const requestTrack = vi.fn(() => Promise.resolve(createTrack('result')));
  const memoized = new RequestTrackMemoized<Parameters>(requestTrack);
  await memoized.request({ size: { width: 1 } });
  await memoized.request(next);
  expect(requestTrack).toHaveBeenCalledTimes(isSkipped ? 1 : 2);
  // After clearing, even the request that was skipped goes through, so either count grows by one.
  memoized.clear();
  await memoized.request(next);
  expect(requestTrack).toHaveBeenCalledTimes(isSkipped ? 2 : 3);
});

test('the old size is asked for again while the track is being changed to another', async () => {
  const track = createTrack('result');
  const requestTrack = vi.fn(async (_parameters: Parameters) => track);
  const memoized = new RequestTrackMemoized<Parameters>(requestTrack);
  await memoized.request({ size: { width: 1 } });
  // Not awaited, so that it is still running when the next request comes. The memo still holds
  // width 1 and this track then, and by that comparison alone the next request would be skipped,
  // leaving width 2 as the last one asked for.
  const change = memoized.request({ track, size: { width: 2 } });
  await memoized.request({ track, size: { width: 1 } });
  await change;
  expect(requestTrack.mock.lastCall).toEqual([{ track, size: { width: 1 } }]);
});
