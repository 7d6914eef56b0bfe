/*
 * Checks that the synchronous and the asynchronous clean-up runner treat failures alike, with one
 * test body for both.
 */
import { expect, test, vi } from 'vitest';

import { runAsyncCleanups, runCleanups } from './cleanups';

// The async wrapper turns the synchronous throw of `runCleanups` into a rejection, so that
// `rejects` fits both rows.
test.each([
  ['runCleanups', async (cleanups: (() => void)[]) => runCleanups(cleanups, 'Clean-up failed')],
  ['runAsyncCleanups', (cleanups: (() => void)[]) => runAsyncCleanups(cleanups, 'Clean-up failed')],
])('%s goes on after a failure, passes on a single one as it is and gathers several', async (_name, run) => {
  const errors = [new Error('track'), new Error('socket')];
  const [failTrack, failSocket] = errors.map((error) => () => {
    throw error;
  });
  const last = vi.fn();
  await run([last]);
  await expect(run([failTrack!, last])).rejects.toBe(errors[0]);
  await expect(run([failTrack!, failSocket!, last])).rejects.toMatchObject({ message: 'Clean-up failed', errors });
  expect(last).toHaveBeenCalledTimes(3);
});
