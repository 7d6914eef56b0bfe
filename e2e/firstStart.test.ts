/*
 * Follows one client from its loading screen to the exit code of its process. The page's controls,
 * the shell's bridge and the network are tried first, then the start marks are read from the log,
 * and last the window is closed.
 */
import type { ShellApi } from '@pelora/shell-bridge';
import { expect, test } from 'vitest';

import { readLog, signIn, startServer, stopMinimizingOnClose } from './src';

declare const shellApi: ShellApi;

test('the client starts with its frame, reaches its server through a certificate that nobody else trusts, and ends with its window', async () => {
  const server = await startServer();
  const { client, page } = await signIn(server, 'anna');
  const bar = page.getByRole('navigation');
  await page.getByTestId('initial-loader').waitFor({ state: 'detached' });
  await bar.getByRole('button', { name: 'Dial' }).click();
  await page.getByRole('complementary').getByRole('heading').waitFor();
  expect(await bar.getByRole('button', { name: 'Call history' }).isDisabled()).toBe(true);
  expect(await page.evaluate(() => shellApi.getAppVersion())).toMatch(/^\d+\.\d+\.\d+$/);
  expect(await page.evaluate(async (host) => (await fetch(`https://${host}/api/v1/address`)).ok, server.host)).toBe(
    true,
  );

  const marks = [...readLog(client).matchAll(/start mark "(.+?)"/g)].map(([, name]) => name);
  expect(marks).toEqual(expect.arrayContaining(['shell started', 'first paint', 'first screen']));

  await stopMinimizingOnClose(page);
  // With `runBeforeUnload` Playwright doesn't wait for the page to close, so the next line waits
  // for the process instead. The log is read after that, so that a forced exit noted at the very
  // end is still found.
  await page.close({ runBeforeUnload: true });
  expect(await client.ended).toBe(0);
  expect(readLog(client)).not.toContain('forcing application exit');
});
