/*
 * Starts pages that must fail, in a real browser, and reads the notice that takes the loader's
 * place. The first test goes through the entry module, which shows the notice itself; the others
 * catch the error of `startDesktopPage` and pass it to `showStartNotice`.
 */
import { startDesktopPage } from '@pelora/sdk';
import { inertShellApi } from '@pelora/shell-bridge';
import { noop } from '@pelora/utils';
import { openDB } from 'idb';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { emptyStorage } from '../testing';
import { showStartNotice } from './startNotice';

test('a page that can not start says so in place of the loader, and why', async () => {
  await emptyStorage();
  document.body.innerHTML = '<div id="initial-loader"></div><div id="root"></div>';
  globalThis.shellApi = { ...inertShellApi, shellCacheVersion: 2, clientSettingsFromShell: {} };
  onTestFinished(() => void (globalThis.shellApi = undefined));
  // When the start throws, the entry module shows the notice and throws the error again, so the
  // import may reject.
  await import('.').catch(noop);
  await expect.element(page.getByRole('alert')).toHaveTextContent('The application could not be started');
  await expect.element(page.getByRole('alert')).toHaveTextContent('shellCacheVersion: Unsupported');
  expect(document.getElementById('initial-loader')).toBeNull();
});

async function createDatabase(version: number) {
  // The database has the expected name but only the store `other`. Whoever opens it with a lower
  // version than this gets a `VersionError`.
  const database = await openDB('pelora:application-sdk:legacy-control', version, {
    upgrade: (created) => void created.createObjectStore('other'),
  });
  // A connection left open would hold up a later upgrade or removal of the database.
  database.close();
}

test.each<[string, () => unknown]>([
  ['damaged', () => createDatabase(1)],
  ['of a newer version', () => createDatabase(2)],
  [
    'damaged so far that the browser opens none',
    () =>
      vi.spyOn(IDBFactory.prototype, 'open').mockImplementation(() => {
        // One of the two names by which `startNotice` knows a database that can't be opened.
        throw new DOMException('Internal error opening backing store', 'UnknownError');
      }),
  ],
])('where the stored data are %s, the notice says what helps', async (_name, damage) => {
  await emptyStorage();
  onTestFinished(() => void vi.restoreAllMocks());
  await damage();
  // Only a failure settles this: if the page came up after all, the test would run into its time
  // limit.
  const error = await new Promise((resolve) => {
    startDesktopPage({ shellApi: inertShellApi, loadMainModule: noop, onFailure: resolve });
  });
  // Without `isOnDesktop` the notice would have the general sentence, not the one about the
  // folder.
  showStartNotice(error, { isOnDesktop: true });
  await expect.element(page.getByRole('alert')).toHaveTextContent('rename its folder “browser/Default/IndexedDB”');
});
