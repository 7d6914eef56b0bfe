/*
 * Checks in a browser which regions of the main frame exist as panels open and modes change, and
 * where the focus goes. The tests of the frame start the application through `start` and poll the
 * page, since its changes may come later than the call that causes them. The last test mounts
 * `AsideRouter` alone with stub panels.
 */
import { mount } from '@pelora/clients-ui/testing';
import { destroy } from 'mobx-state-tree';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { createNavigationStore, type RoutedProps, routes } from '../navigation';
import { IN_WORKSPACE, startTestPage } from '../testing';
import { ASIDE_ROUTES, type AsidePanels } from './asidePanels';
import { AsideRouter } from './AsideRouter';

const dial = page.getByRole('navigation').getByRole('button', { name: 'Dial' });
const hasPart = (selector: string) => document.querySelector(selector) !== null;
/**
 * `column` looks at the layout's class and `panel` at a heading inside the column, so an open but
 * empty column would show as true and false.
 */
const regions = () => ({
  bar: hasPart('nav'),
  column: hasPart('.layout--active-aside'),
  panel: hasPart('aside h2'),
  footer: hasPart('footer'),
});

async function start() {
  const { root, show } = await startTestPage({ stored: IN_WORKSPACE });
  show();
  await expect.element(dial).toBeVisible();
  return root;
}

test('a click opens a panel and a second one closes it', async () => {
  await start();
  expect(regions()).toEqual({ bar: true, column: false, panel: false, footer: true });
  await dial.click();
  await expect.poll(regions).toEqual({ bar: true, column: true, panel: true, footer: true });
  await dial.click();
  await expect.poll(regions).toEqual({ bar: true, column: false, panel: false, footer: true });
});

test('by key, the focus moves on with the panels, and back to where it was before them', async () => {
  const root = await start();
  const column = page.getByRole('complementary');
  const menu = page.getByRole('button', { name: 'Account menu' });
  // The place to which the focus must return at the end, so it is set before any panel opens.
  (menu.element() as HTMLElement).focus();
  // A lone Control presses no button, but makes a key the latest input before the panel is opened
  // by a call.
  await userEvent.keyboard('{Control}');
  root.navigation.toSettings();
  const section = column.getByRole('button', { name: 'Other settings' });
  await expect.element(section).toBeVisible();
  (section.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(column.getByText('Interface', { exact: true })).toBeVisible();
  // These keys go to whatever has the focus, so the step works only if the focus has moved into
  // the new panel.
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(column.getByRole('button', { name: 'Back' })).toHaveFocus();
  root.navigation.toHome();
  await expect.element(menu).toHaveFocus();
});

// Compact mode also leads to the home route, through the effect in `MainLayout`. The other modes
// keep the settings route although its panel is gone.
test.each([
  ['setInitialSetupMode', false, routes.SETTINGS_ROUTE],
  ['setDeepLinkMode', false, routes.SETTINGS_ROUTE],
  ['setCompactMode', true, routes.HOME_ROUTE],
  ['setSuperCompactMode', true, routes.SETTINGS_ROUTE],
] as const)('%s takes bar and column away; footer: %s', async (command, footer, route) => {
  const { navigation, navigationStore, appSettingsCommands } = await start();
  navigation.toSettings();
  // The panel must stand first, or its absence afterwards would prove nothing.
  await expect.poll(regions).toMatchObject({ panel: true });
  await appSettingsCommands[command]();
  await expect.poll(regions).toEqual({ bar: false, column: false, panel: false, footer });
  await expect.poll(() => navigationStore.activeRoute?.id).toBe(route.id);
});

test('no panel is hidden by that of a route above it', async () => {
  const navigationStore = createNavigationStore();
  onTestFinished(() => destroy(navigationStore));
  const names = Object.keys(ASIDE_ROUTES);
  // Each stub prints its name and its `uuid`, so the text tells which route matched and with what
  // parameter.
  const panels = Object.fromEntries(
    names.map((name) => [name, ({ params }: RoutedProps) => `${name} ${params.uuid ?? ''}`]),
  ) as AsidePanels;
  const { container } = mount(<AsideRouter navigationStore={navigationStore} panels={panels} />);

  for (const [name, { id, params }] of Object.entries(ASIDE_ROUTES)) {
    // A percent sign, a space and a slash all have to survive the way through the location
    // unchanged.
    const uuid = params?.includes('uuid') ? '50% a/b' : '';
    navigationStore.activateRoute(id, { uuid });
    await expect.poll(() => container.textContent, { interval: 5 }).toBe(`${name} ${uuid}`);
  }
  // Home has no panel among the entries, so the column's content must become empty.
  navigationStore.activateRoute(routes.HOME_ROUTE.id);
  await expect.poll(() => container.textContent).toBe('');
});
