/*
 * Checks the server features against a faked version request. `follow` builds them around an
 * observable address that a test can change, and cleans up when the test has finished.
 */
import { observable, runInAction, when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { createServerFeatures } from './createConferenceEditorCapabilities';

function follow(requestApiVersion: (serverUrl: string) => Promise<string>) {
  // The fake clock has to be in place before the features are created, so that their retry timer
  // runs on it.
  vi.useFakeTimers();
  const serverUrl = observable.box('a.example.org');
  const { state, destroy } = createServerFeatures(() => serverUrl.get(), {
    requestApiVersion: (call) => ({ promise: requestApiVersion(call.serverUrl), abort() {} }),
  });
  onTestFinished(() => {
    destroy();
    vi.useRealTimers();
  });
  return { serverUrl, state, read: () => [state.hasAvailableChangeWatermark(), state.hasAvailableConferenceEditor()] };
}

test.each([
  ['2.15.99', false, false],
  ['2.16.0', true, false],
  ['2.42.9', true, false],
  ['2.43.0-rc1', true, true],
  ['2.100', true, true],
  ['3.0.0', true, true],
  ['3', false, false],
  ['v3.0.0', false, false],
])('version %s: captions %s, editor %s', async (version, ...features) => {
  const { read } = follow(async () => version);
  // Advancing by nothing still lets the resolved promises run on, so the version has arrived
  // before it is read.
  await vi.advanceTimersByTimeAsync(0);
  expect(read()).toEqual(features);
});

test('another server has no features until it has answered, which is asked for again after a failure', async () => {
  const request = vi.fn(async () => '2.50.0');
  const { serverUrl, state, read } = follow(request);
  await when(state.hasAvailableConferenceEditor);

  request.mockRejectedValueOnce(new Error('away'));
  runInAction(() => {
    serverUrl.set('b.example.org');
    // Reactions wait until the action ends, so this false comes from comparing the addresses, not
    // from a reset.
    expect(read()).toEqual([false, false]);
  });
  // The retry is due after 2000 ms: nothing at 1999, the answer one millisecond later.
  await vi.advanceTimersByTimeAsync(1999);
  expect(read()).toEqual([false, false]);
  await vi.advanceTimersByTimeAsync(1);
  expect(read()).toEqual([true, true]);

  runInAction(() => serverUrl.set(''));
  await vi.advanceTimersByTimeAsync(60_000);
  // Three requests: one for the first server, the failed one for the second and its retry. The
  // empty address adds none.
  expect([read(), request.mock.calls.length]).toEqual([[false, false], 3]);
});
