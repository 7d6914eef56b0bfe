/*
 * Checks how failed and refused tasks appear in the gathered outcome and which task decides its
 * two flags.
 */
import { expect, test } from 'vitest';

import { runSequentially } from './runSequentially';

test('every task gets its turn after a failed one, and a refused one counts as failed', async () => {
  const failure = new Error('refused by the camera');
  const tasks = [async () => 1, () => Promise.reject(failure), async () => 3, async () => 4];
  const refused = { message: 'Promise was not running', id: 'ERROR_NOT_RUNNING', name: 'Not running' };

  // The fourth task is refused without being called, so its 4 appears nowhere.
  expect(await runSequentially(tasks, (task) => task !== tasks[3])).toEqual({
    success: [1, 3],
    errors: [failure, expect.objectContaining(refused)],
    results: [1, failure, 3, expect.objectContaining(refused)],
    isSuccessful: false,
    isError: true,
  });
  // The flags follow the last task: the second one failed here, but the third succeeded.
  expect(await runSequentially(tasks.slice(0, 3))).toMatchObject({ isSuccessful: true, isError: false });
});
