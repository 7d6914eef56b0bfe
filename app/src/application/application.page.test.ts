// Everything that the page loads is here before it starts: how long that takes is no matter of the test.
import '@pelora/sdk';
import './mainModule';

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

test('the page comes up without a shell, tells its troubles, and follows the user', async () => {
  localStorage.clear();
  vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  document.body.innerHTML = '<div id="root"></div>';
  await import('.');
  await expect.element(page.getByText('without the desktop shell')).toBeVisible();
  await expect.element(page.getByRole('log')).toHaveTextContent('Server is not responding');

  await page.getByLabelText('Theme').selectOptions('Light');
  await page.getByLabelText('Language').selectOptions('Deutsch');
  await expect.element(page.getByLabelText('Sprache')).toHaveValue('de');
  expect(document.documentElement.dataset.theme).toBe('light');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.element(page.getByRole('log')).toHaveTextContent('');

  window.dispatchEvent(new PageTransitionEvent('pagehide'));
  expect(localStorage.getItem('14:appSettingsStore')).toContain('"themeMode":"light"');
  await expect.element(page.getByLabelText('Sprache')).not.toBeInTheDocument();
});
