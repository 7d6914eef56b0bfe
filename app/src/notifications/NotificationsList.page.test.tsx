/*
 * Runs the notifications panel in a real browser page: what it lists, how rows are deleted, and
 * how logs are saved. The tests show notifications through the application's notificator and then
 * read the panel as a user would. The shell's part is replaced per test, so that fetching logs can
 * be held back or made to fail.
 */
import { hasActionCanceledError } from '@pelora/notifications';
import type { LogFiles, ShellApi } from '@pelora/shell-bridge';
import { deferred } from '@pelora/utils';
import { strFromU8, strToU8, unzipSync } from 'fflate';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { findAccessibilityFaults, startQuietPage } from '../testing';

async function openList(shellApi?: Partial<ShellApi>) {
  const { root, shell } = await startQuietPage({ shellApi });
  root.navigation.toNotificationsRoute();
  return { root, shell, notificator: root.application.commands.notifications.notificator };
}

const list = page.getByRole('complementary');
const button = (name: string) => list.getByRole('button', { name });

/** The files of the next archive that the page saves. */
function nextArchive(): Promise<Record<string, string>> {
  const { promise, resolve } = deferred<string>();
  // The mocked click starts no download; it only hands over the address of the archive. Call this
  // function before pressing the button, or the click goes by unseen. Links with another file name
  // are ignored.
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    if (this.download === 'logs.zip') resolve(this.href);
  });
  onTestFinished(() => click.mockRestore());
  return promise.then(async (href) => {
    const files = unzipSync(await (await fetch(href)).bytes());
    return Object.fromEntries(Object.entries(files).map(([name, bytes]) => [name, strFromU8(bytes)]));
  });
}

test('what was told is listed newest first, counted in the account menu, and deleted singly or all at once', async () => {
  const { root, notificator } = await openList();
  await expect.element(list.getByText('No notifications')).toBeVisible();
  await expect.element(button('Delete everything')).toBeDisabled();

  await notificator.connection.errors.serverIsNotResponding.show();
  await notificator.others.errors.failedToCreateFile.show();
  // The pattern demands the file error before the server error, although it was shown second. That
  // is what proves the order.
  await expect.element(list).toHaveTextContent(/create.+file.+The server is not responding/i);
  expect(list.element().textContent).not.toContain('failedToCreateFile');
  expect(await findAccessibilityFaults(list.element())).toEqual([]);
  await page.getByRole('button', { name: 'Account menu' }).click();
  await expect.element(page.getByRole('listitem').filter({ hasText: 'Notifications' })).toHaveTextContent(/2$/);

  // The last row is the oldest one, so this removes the server error and leaves a count of 1.
  await button('Remove').last().click();
  await expect.element(page.getByText('The server is not responding')).not.toBeInTheDocument();
  expect(root.notificationsStore.countNotifications).toBe(1);

  const question = notificator.uncontrolled.syncMicStateWithServer.confirmStartMicFromServer.show();
  // True only if the question is rejected as canceled; an answer gives false. The handlers are
  // attached before the click, so the rejection never goes unhandled.
  const isCanceled = question.then(() => false, hasActionCanceledError);
  await button('Delete everything').click();
  expect(await isCanceled).toBe(true);
  await expect.element(list.getByText('No notifications')).toBeVisible();
});

test('the logs are saved with the notifications, and the button is busy meanwhile', async () => {
  // Stays pending until the test resolves it, which gives time to see the button disabled.
  const logs = deferred<LogFiles>();
  const { notificator } = await openList({ getLogFiles: () => logs.promise });
  await notificator.connection.errors.serverIsNotResponding.show();
  const archive = nextArchive();
  await button('Download logs').click();
  await expect.element(button('Download logs')).toBeDisabled();
  logs.resolve({ mainLogFile: strToU8('a line') });

  const files = await archive;
  expect(Object.keys(files)).toEqual(['main.log', 'notifications.json']);
  expect(files['main.log']).toBe('a line');
  // The export holds the readable English text and not the id of the message.
  expect(Object.values(JSON.parse(files['notifications.json']!))).toMatchObject([
    { message: 'The server is not responding' },
  ]);
  await expect.element(button('Download logs')).toBeEnabled();
});

test('logs that the shell refuses are only logged, and can be asked for again', async () => {
  const { shell } = await openList({ getLogFiles: () => Promise.reject(new Error('no disk')) });
  await button('Download logs').click();
  // Polled because the error is logged only after the rejection has passed through the promise
  // chain.
  await expect.poll(shell.logText).toMatch(/saveLogsAndNotifications.*no disk/);
  await expect.element(button('Download logs')).toBeEnabled();
});
