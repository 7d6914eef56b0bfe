// Everything that the page loads is here before it starts: how long that takes is no matter of the test.
import '@pelora/sdk';
import './mainModule';

import { FIRST_SCREEN } from '@pelora/shell-bridge';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { emptyStorage } from '../testing';

test('the page comes up without a shell, follows the user, and saves as it goes away', async () => {
  await Promise.all([emptyStorage(), page.viewport(1280, 800)]);
  // The version is the prefix of the keys below, and the check after `pagehide` reads under the
  // same one.
  localStorage.setItem('cacheVersion', '14');
  localStorage.setItem('14:appSettingsStore', '{"mode":"WORKSPACE"}');
  localStorage.setItem('14:userConnectionSettingsStore', '{"displayName":"Gus Guest"}');
  document.body.innerHTML = `<div id="pp"></div><div id="initial-loader" class="loader-poster--active"></div><div id="root"></div>`;
  // The import itself starts the page, so the stored records and the three elements must be in
  // place before it.
  await import('.');
  await expect.element(document.getElementById('root')).toHaveClass('loaded');
  // A page that starts hidden sets this mark early and once more with its first screen; a visible
  // one sets it once.
  expect(performance.getEntriesByName(FIRST_SCREEN)).toHaveLength(1);

  await page.getByRole('button', { name: 'Account menu' }).click();
  await page.getByRole('listitem').filter({ hasText: 'Settings' }).click();
  await page.getByRole('button', { name: 'Other settings' }).click();
  await page.getByRole('listitem').filter({ hasText: 'Interface' }).click();
  await page.getByRole('combobox', { name: 'Theme' }).selectOptions('Light');
  await expect.poll(() => document.documentElement.dataset.theme).toBe('light');

  // The stored text is read right after the event, with no wait between them, so the save has to
  // be done within the dispatch.
  window.dispatchEvent(new PageTransitionEvent('pagehide'));
  expect(localStorage.getItem('14:appSettingsStore')).toContain('"themeMode":"light"');
  // This one is tried again for a while, since the screen may go a little later than the save.
  await expect.element(page.getByRole('navigation')).not.toBeInTheDocument();
});
