/*
 * Runs the settings menu in a real browser page: its sections, the screens behind the rows, the
 * hot keys, the language and theme, and the editing of the display name. Most tests begin with
 * `openSettings`, which reaches the menu through the account menu and returns the started page, so
 * that they can also use its stores. The last test mounts a single component with mocks instead.
 */
import { mount } from '@pelora/clients-ui/testing';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { routes } from '../navigation';
import { findAccessibilityFaults, IN_WORKSPACE, startTestPage } from '../testing';
import { AsideContentEditDisplayName } from './user/AsideContentEditDisplayName';

/**
 * Locators search anew at each use, so they can be defined before the page has started.
 */
const panel = page.getByRole('complementary');
const button = (name: string) => panel.getByRole('button', { name, exact: true });
/**
 * Searches the whole page instead of the panel, because `openSettings` also uses it for the row in
 * the account menu.
 */
const row = (text: string) => page.getByRole('listitem').getByText(text, { exact: true });
/**
 * Gives the names of the expanded sections in the order listed here. A button that is not on the
 * page counts as closed.
 */
const openSections = () =>
  ['User settings', 'Connection profiles', 'Device settings', 'Other settings'].filter(
    (name) => button(name).query()?.ariaExpanded === 'true',
  );

async function openSettings() {
  const started = await startTestPage({ stored: IN_WORKSPACE });
  started.show();
  await page.getByRole('button', { name: 'Account menu' }).click();
  await row('Settings').click();
  // Waiting for the heading makes sure that the panel is there before a test goes on.
  await expect.element(panel.getByRole('heading', { name: 'Settings' })).toBeVisible();
  return started;
}

test('one section is open at a time, and one that is disabled is closed', async () => {
  const { navigationStore } = (await openSettings()).root;
  expect(openSections()).toEqual([]);
  await button('Device settings').click();
  await expect.poll(openSections).toEqual(['Device settings']);
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);
  await button('Other settings').click();
  await expect.poll(openSections).toEqual(['Other settings']);
  // A second click on the open section closes it and opens no other.
  await button('Other settings').click();
  await expect.poll(openSections).toEqual([]);

  await button('Connection profiles').click();
  await expect.poll(openSections).toEqual(['Connection profiles']);
  // Disabled through the store while its section is open, so the test sees it close without a
  // click.
  navigationStore.getRouteById(routes.SETTINGS_CONNECTION_PROFILES_ROUTE.id)?.disable();
  await expect.poll(openSections).toEqual([]);
  await expect.element(button('Connection profiles')).toBeDisabled();
});

test('each row leads to its screen', async () => {
  const { navigationStore } = (await openSettings()).root;
  const { SETTINGS_DEVICES_ROUTE: devices, SETTINGS_ADDITIONAL_ROUTE: additional } = routes;
  for (const [section, label, route] of [
    [devices, 'Cam', routes.SETTINGS_DEVICES_VIDEO_ROUTE],
    [devices, 'Voice and sound', routes.SETTINGS_DEVICES_AUDIO_ROUTE],
    [devices, 'Permissions', routes.REMOTE_CONTROL_ROUTE],
    [additional, 'Calls', routes.SETTINGS_ADDITIONAL_CALL_SETTINGS_ROUTE],
    [additional, 'Notifications settings', routes.SETTINGS_ADDITIONAL_NOTIFICATION],
    [additional, 'Actions', routes.SETTINGS_ADDITIONAL_AUTO_OPEN_WINDOWS_ROUTE],
    [additional, 'Interface', routes.SETTINGS_ADDITIONAL_INTERFACE_SETTINGS_ROUTE],
  ] as const) {
    // Activating the section directly gives each round the right start, whatever screen the
    // previous one ended on.
    navigationStore.activateRoute(section.id);
    await row(label).click();
    expect(navigationStore.activeRoute?.id).toBe(route.id);
  }
});

test('the hot keys are listed, with a way back', async () => {
  await openSettings();
  await button('Hotkeys').click();
  await expect.element(panel.getByRole('term').first()).toHaveTextContent('Alt+A');
  // The number is fixed, so adding or removing a hot key means changing it here too.
  expect(panel.getByRole('definition').elements()).toHaveLength(15);
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);
  await button('Back').click();
  await expect.element(button('User settings')).toBeVisible();
});

test('the whole page follows the language at once, an open toast too, and keeps it and the theme', async () => {
  const { root, restart } = await openSettings();
  // The toast is opened in English first, to show that a message already on the screen is
  // translated again.
  await root.notificator.connection.errors.serverIsNotResponding.show();
  await button('Other settings').click();
  await row('Interface').click();
  await expect.element(panel.getByRole('combobox', { name: 'Theme' })).toBeVisible();
  expect(await findAccessibilityFaults(panel.element())).toEqual([]);
  // The theme comes before the language, because the boxes are found by their English names, which
  // are gone once German is chosen.
  await panel.getByRole('combobox', { name: 'Theme' }).selectOptions('Light');
  await panel.getByRole('combobox', { name: 'Language' }).selectOptions('German');

  await expect.element(panel.getByRole('heading', { name: 'Oberfläche' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'Wählen' })).toBeVisible();
  await expect.element(page.getByRole('status').filter({ hasText: 'Server' })).toHaveTextContent(/antwortet nicht/);
  expect(document.documentElement.dataset.theme).toBe('light');

  // The restarted page has a new root, so these values must have been stored.
  const { intlStore, appSettingsState } = (await restart()).root;
  expect([intlStore.locale, appSettingsState.themeMode]).toEqual(['de', 'light']);
});

test('an account’s own name is stored only once the user has changed it', async () => {
  const [setDisplayName, toSettingsUser] = [vi.fn(), vi.fn()];
  const settings = { setDisplayName };
  mount(
    <AsideContentEditDisplayName
      connectionSettingsStore={settings}
      getOwnName={() => 'Anna Berg'}
      toSettingsUser={toSettingsUser}
    />,
  );
  // The keyboard types into whatever has the focus, so the text box must have it first.
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // Confirming the unchanged name stores nothing and still goes back: no call of the first mock,
  // one call without arguments of the second.
  expect([setDisplayName.mock.calls, toSettingsUser.mock.calls]).toEqual([[], [[]]]);
  await page.getByRole('textbox').fill('Anna');
  await userEvent.keyboard('{Enter}');
  expect(setDisplayName.mock.calls).toEqual([['Anna']]);
});
