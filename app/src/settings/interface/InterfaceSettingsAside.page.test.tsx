/*
 * Tests the interface settings screen with a real theme port over a save that the test settles by
 * hand. That makes it possible to look at the screen while a save is pending, after it fails, and
 * after the screen has been mounted anew during a save.
 */
import { ThemeMode } from '@pelora/sdk';
import { deferred, noop } from '@pelora/utils';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { startTestPage } from '../../testing';
import type { InterfaceSettingsCoreApi } from './contracts';
import { createThemePort } from './createThemePort';
import { InterfaceSettingsAside } from './InterfaceSettingsAside';

const select = page.getByRole('combobox', { name: 'Theme' });

async function open(presentation?: InterfaceSettingsCoreApi['presentation']) {
  const { show } = await startTestPage();
  const saves: ReturnType<typeof deferred<void>>[] = [];
  // The port is created once per `open` and shared by later mounts, so a pending save outlives the
  // screen that began it. `push` returns the new length: the first save gives 1, so its promise is
  // at index 0.
  const theme = createThemePort(
    { themeMode: ThemeMode.DARK },
    { setThemeMode: () => saves[saves.push(deferred()) - 1]!.promise },
  );
  const coreApi = { theme, presentation, onDone: noop, onGoBack: noop };
  // The key makes React mount a new screen, but only if a save was begun since the last showing: 0
  // at first, 1 after one save.
  const showAnew = () => show(<InterfaceSettingsAside key={saves.length} coreApi={coreApi} />);
  showAnew();
  return { saves, showAnew };
}

test('a theme that could not be saved is said so, until the next try', async () => {
  const { saves } = await open();
  await select.selectOptions('Light');
  await expect.element(select).toBeDisabled();
  saves[0]!.reject(new Error('refused'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('Could not save the theme');
  await expect.element(select).toHaveValue('dark');

  await select.selectOptions('System');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  expect(saves).toHaveLength(2);
});

test('a screen that is opened again waits for the save of the one before, and knows nothing of its failure', async () => {
  const { saves, showAnew } = await open();
  await select.selectOptions('Light');
  // The old element is kept to make sure that it has left the page; otherwise the next check could
  // find the old disabled select.
  const before = select.element();
  showAnew();
  await expect.poll(() => before.isConnected).toBe(false);
  await expect.element(select).toBeDisabled();
  saves[0]!.reject(new Error('refused'));
  await expect.element(select).toBeEnabled();
  expect(page.getByRole('alert').query()).toBeNull();
});

test('a host decides which groups there are', async () => {
  const setIsSecondCamMirrored = vi.fn<(value: boolean) => void>();
  // The switch starts on, so one click asks for false. No language is given to the core API, so
  // that group must be missing.
  await open({ hasSecondCamMirrored: () => true, setIsSecondCamMirrored });
  await page.getByText('Mirror second camera preview').click();
  expect(setIsSecondCamMirrored.mock.calls).toEqual([[false]]);
  expect(page.getByRole('combobox', { name: 'Language' }).query()).toBeNull();
});
