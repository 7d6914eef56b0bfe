/*
 * Runs the requester against a fake shell and fake timers, and checks which events are heard and
 * what the shell is asked for. A shared helper starts the polling and returns the shell object,
 * whose ids the tests swap between polls.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { DesktopCapture } from '../contracts';
import { SourcesDesktopRequester } from './SourcesDesktopRequester';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function startPolling(...ids: string[]) {
  const shell = { ids, setHighLoad: (_isHigh: boolean) => {} };
  const getSources = vi.fn<DesktopCapture['getSources']>(async () =>
    shell.ids.map((id) => ({ id, name: id, thumbnailDataURL: '' })),
  );
  const poller = new SourcesDesktopRequester({
    getSources,
    subscribeHighLoad: (callback) => {
      // Replaced on subscription, so a test must call it through `shell` after the start.
      shell.setHighLoad = callback;
      return () => {};
    },
    types: ['screen', 'window'],
    thumbnailSize: { width: 256, height: 128 },
  });
  const heard: string[] = [];
  poller.on('received', (sources) => heard.push(sources.map(({ id }) => id).join(' ')));
  poller.on('stopped', () => heard.push('stopped'));
  poller.startRequestSources();
  // Lets the first answer arrive without moving the clock.
  await vi.advanceTimersByTimeAsync(0);
  return { poller, shell, getSources, heard };
}

test('a lost source stays for ten seconds from its first absence, unless the update is forced', async () => {
  const { poller, shell, heard } = await startPolling('a', 'b', 'c');
  shell.ids = ['b', 'c'];
  // The poll at 3000 is the first to miss "a", which is therefore due at 13,000; this stops one
  // millisecond short.
  await vi.advanceTimersByTimeAsync(3000 + 9999);
  expect(heard).toEqual(['a b c']);
  await vi.advanceTimersByTimeAsync(1);
  expect(heard).toEqual(['a b c', 'b c']);

  shell.ids = ['d', 'c'];
  await vi.advanceTimersByTimeAsync(3000);
  poller.forceUpdateSources();
  await vi.advanceTimersByTimeAsync(0);
  // The poll at 15,000 brings "d" and still keeps the lost "b" at the end; the forced update at
  // 16,000 drops it.
  expect(heard.slice(2)).toEqual(['d c b', 'd c']);
});

test('it goes on after a failure, and asks for no pictures under high load', async () => {
  const { shell, getSources, heard } = await startPolling('a');
  getSources.mockRejectedValueOnce(new Error('no answer'));
  shell.setHighLoad(true);
  await vi.advanceTimersByTimeAsync(6000);
  // The poll at 3000 fails and gives "stopped"; the one at 6000 succeeds and is announced although
  // the list is the same.
  expect(heard).toEqual(['a', 'stopped', 'a']);
  expect(getSources.mock.calls.map(([{ thumbnailSize }]) => thumbnailSize.width)).toEqual([256, 0, 0]);
});

test('after a stop the shell is not asked again, and its late answer is dropped', async () => {
  const { poller, getSources, heard } = await startPolling('a');
  poller.forceUpdateSources();
  poller.stopRequestSources();
  await vi.advanceTimersByTimeAsync(60_000);
  // The two calls are the first poll and the forced one, which had already reached the shell when
  // the stop came.
  expect([heard, getSources.mock.calls.length, vi.getTimerCount()]).toEqual([['a', 'stopped'], 2, 0]);
});
