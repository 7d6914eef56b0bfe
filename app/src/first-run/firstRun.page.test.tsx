import { when } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import {
  findAccessibilityFaults,
  holdClock,
  SELF_SIGNED,
  startTestPage,
  waitUntilSignedIn,
  type TestPageOptions,
} from '../testing';

const setup = page.getByRole('dialog', { name: 'Connection setup' });
const question = page.getByRole('dialog', { name: /Invalid SSL certificate/ });
const field = (name: string) => page.getByRole('dialog').getByLabelText(name);
const button = (name: string) => page.getByRole('button', { name, exact: true });
const retype = (text: string) => userEvent.keyboard(`{Control>}a{/Control}${text}`);

async function openSetup(options?: TestPageOptions) {
  const testPage = await startTestPage(options);
  testPage.show();
  await expect.element(field('Display name')).toHaveFocus();
  return testPage;
}

test('in the smallest window, the fields of a login come into sight', async () => {
  await openSetup();
  await page.viewport(800, 480);
  await page.getByText('Sign in', { exact: true }).click();
  await expect.element(field('Password')).toBeInViewport();
});

test('by keyboard alone: each failed check marks and focuses its field, and the next start needs no password', async () => {
  const { root, server, restart } = await openSetup();
  await userEvent.keyboard(' (O)@{Home}Ben{Tab}127.0.0.1:1{Tab} {Tab}ben{Tab}mistyped{Enter}');
  await expect.element(field('Server address')).toHaveAccessibleDescription('Failed to get server IP');
  await expect.element(field('Server address')).toHaveFocus();

  await retype(`HTTPS://${server.host}{Enter}`);
  await expect.element(field('Password')).toHaveAccessibleDescription('Password is invalid');
  await expect.element(field('Password')).toHaveFocus();
  await expect.element(field('Number / Login')).toHaveValue('ben');
  await expect.element(button('Skip')).toBeVisible();
  expect(await findAccessibilityFaults()).toEqual([]);
  expect(root.connectionSettingsStore.getSnapshot()).toMatchObject({ displayName: '' });
  expect(root.connectionSettingsStore.getConnectionProfiles()).toEqual([]);

  await server.command('fail', { path: '/auth/ws', status: 500 });
  await retype('practice{Enter}');
  await expect.element(field('Server address')).toHaveAccessibleDescription('Failed to get data from the server');
  await expect.element(field('Password')).toBeValid();
  await server.command('lift');

  await userEvent.keyboard('{Enter}');
  await waitUntilSignedIn(root);
  await expect.element(setup).not.toBeInTheDocument();
  expect(root.connectionSettingsStore.getConnectionSettings()).toMatchObject({
    displayName: 'Ben O',
    serverUrl: server.host,
  });

  await server.command('fail', { path: '/api/v1/auth/jwt', status: 500 });
  const next = await restart();
  await waitUntilSignedIn(next.root);
  expect(next.root.appSettingsState.isWorkspaceMode).toBe(true);
  expect(await server.command('lift')).toEqual({ count: 0 });
});

test('"Skip" takes the place of "Done" while only the name will do, and stores no profile', async () => {
  const { root, server } = await openSetup();
  await userEvent.keyboard('B{Escape}{Tab}');
  await expect.element(field('Display name')).toBeInvalid();
  await expect.element(button('Done')).toBeDisabled();
  await expect.element(button('Skip')).not.toBeInTheDocument();

  await field('Display name').fill('Bo');
  await field('Server address').fill(server.host);
  await expect.element(button('Done')).toBeEnabled();
  await expect.element(button('Skip')).not.toBeInTheDocument();

  await field('Server address').fill('no server');
  await expect.element(button('Done')).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(setup).not.toBeInTheDocument();
  expect(root.connectionSettingsStore.displayName).toBe('Bo');
  expect(root.connectionSettingsStore.getConnectionProfiles()).toEqual([]);
});

test('the question about a certificate takes the keys; a refusal keeps the login here, and a "Yes" is asked for once', async () => {
  const { root, server, shell } = await openSetup({ shellApi: SELF_SIGNED });
  await server.command('fail', { path: '/auth/ws', status: 500 });
  await userEvent.keyboard(`Ben{Tab}${server.host}{Tab} {Tab}ben{Tab}mistyped{Enter}`);
  await expect.element(question).toBeVisible();
  expect(await findAccessibilityFaults(question.element())).toEqual([]);
  await userEvent.keyboard('{Escape}');
  await expect.element(field('Server address')).toHaveAccessibleDescription('Server certificate trust declined');
  await expect.element(field('Server address')).toHaveFocus();
  expect(document.querySelectorAll('.field--focused')).toHaveLength(1);
  expect(await server.command('lift')).toEqual({ count: 0 });
  expect(shell.sent('sendCertificateConfirmation')).toEqual([]);

  const clock = holdClock();
  await userEvent.keyboard('{Enter}');
  await expect.element(question).toBeVisible();
  clock.advance(1000);
  await userEvent.keyboard('{Enter}');
  await expect.element(field('Password')).toHaveFocus();
  await retype('practice{Enter}');
  await waitUntilSignedIn(root);
  await expect.element(setup).not.toBeInTheDocument();
  expect(shell.sent('sendCertificateConfirmation')).toEqual([
    [{ origin: server.host, fingerprint256: 'AB:CD', isConfirmed: true }],
  ]);
});

test('an Enter that is still held, or comes before the question can be read, confirms no certificate', async () => {
  const { root, server, shell } = await openSetup({ shellApi: SELF_SIGNED });
  await userEvent.keyboard(`Ben{Tab}${server.host}`);
  const pressEnter = (repeat: boolean) =>
    document.activeElement!.dispatchEvent(
      new KeyboardEvent('keydown', { code: 'Enter', key: 'Enter', repeat, bubbles: true }),
    );
  const impatience = setInterval(() => pressEnter(page.getByText(/Invalid SSL certificate/).query() !== null), 10);
  onTestFinished(() => clearInterval(impatience));
  await expect.element(question).toBeVisible();
  pressEnter(true);
  clearInterval(impatience);
  await userEvent.keyboard('{Escape}');
  await expect.element(field('Server address')).toHaveAccessibleDescription('Server certificate trust declined');
  expect([shell.sent('sendCertificateConfirmation'), root.appSettingsState.isInitialSetupMode]).toEqual([[], true]);
});

const provide = (login?: string): TestPageOptions => ({
  shellApi: {
    shellCacheVersion: 1,
    clientSettingsFromShell: {
      profile: { serverUrl: { value: '127.0.0.1:1' }, name: { value: login } },
      settings: { displayName: { value: 'Front desk', overwriteUserSettings: true } },
    },
  },
});

test('a provided profile without a login needs no setup, and is named in the language of the user', async () => {
  const shellApi = {};
  const first = await startTestPage({ shellApi });
  await first.root.setLocale('de');
  Object.assign(shellApi, provide().shellApi);
  const { root } = await first.restart();
  expect(root.appSettingsState.isWorkspaceMode).toBe(true);
  expect(root.connectionSettingsStore.currentConnectionProfile?.profileName).toBe('Unternehmen');
});

test('a provided login asks for its password, and stays the one profile', async () => {
  const { root, server } = await openSetup(provide('ben'));
  expect(root.connectionSettingsStore.currentConnectionProfile?.profileName).toBe('Corporate');
  await expect.element(field('Number / Login')).toHaveValue('ben');
  await field('Server address').fill(server.host);
  await field('Password').fill('practice');
  await button('Done').click();
  await waitUntilSignedIn(root);
  expect(root.connectionSettingsStore.getConnectionProfiles()).toMatchObject([{ isCorporateProfile: true }]);
});

test('without a shell the setup starts with the address of the page', async () => {
  await openSetup({ shellApi: { isMocked: true } });
  await expect.element(field('Server address')).toHaveValue(location.host);
});

test('a call link without a name asks for one: "Cancel" leads to the setup, "Call" to the workspace', async () => {
  const { root } = await openSetup();
  const overlay = page.getByRole('dialog', { name: 'Connection settings' });
  await root.appSettingsCommands.setDeepLinkMode();
  await overlay.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(setup).toBeVisible();
  await expect.element(page.getByText('Connection settings')).not.toBeInTheDocument();

  await root.appSettingsCommands.setDeepLinkMode();
  await expect.element(overlay.getByLabelText('Display name')).toHaveFocus();
  await userEvent.keyboard('B,{Enter}');
  await expect.element(overlay.getByText('Minimum 2 characters')).toBeVisible();
  await expect.element(button('Call')).toBeDisabled();
  await userEvent.keyboard('o{Enter}');
  await when(() => root.appSettingsState.isWorkspaceMode);
  expect(root.connectionSettingsStore.displayName).toBe('Bo');
});
