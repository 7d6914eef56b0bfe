import { inertShellApi } from '@pelora/shell-bridge';
import { noop } from '@pelora/utils';
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';

import { emptyStorage } from '../testing';

test('a page that can not start says so in place of the loader, and why', async () => {
  await emptyStorage();
  document.body.innerHTML = '<div id="initial-loader"></div><div id="root"></div>';
  globalThis.shellApi = { ...inertShellApi, shellCacheVersion: 2, clientSettingsFromShell: {} };
  onTestFinished(() => void (globalThis.shellApi = undefined));
  await import('.').catch(noop);
  await expect.element(page.getByRole('alert')).toHaveTextContent('The application could not be started');
  await expect.element(page.getByRole('alert')).toHaveTextContent('shellCacheVersion: Unsupported');
  expect(document.getElementById('initial-loader')).toBeNull();
});
