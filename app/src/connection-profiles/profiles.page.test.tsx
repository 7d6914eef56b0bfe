/*
 * Works the profile settings as a user would, against a practice server, and compares what the
 * page shows with whom the server takes its requests for. The tests start from stored profiles or
 * an empty list, then add, edit, choose and delete through the forms. Commands to the server make
 * one path fail or hang until it is lifted, which makes the states during a save visible. The
 * names anna and ben stand for the numbers 1001 and 1002, and an empty identity means a request
 * without a token.
 */
import { when } from 'mobx';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import {
  findAccessibilityFaults,
  IN_WORKSPACE,
  practiceProfile,
  SELF_SIGNED,
  startTestPage,
  storeProfiles,
  waitUntilSignedIn,
  type TestPage,
  type TestPageOptions,
} from '../testing';

/**
 * Exact names matter here: "Edit: anna" and a profile called "anna" would otherwise both match a
 * loose search.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = (name: string) => page.getByLabelText(name, { exact: true });
const row = (name: string) => page.getByRole('listitem').getByText(name, { exact: true });

const withThreeProfiles: TestPageOptions = {
  // A function, because the profiles have to contain the address of the server the test is started
  // with.
  stored: (server) => ({
    ...IN_WORKSPACE,
    ...storeProfiles('Anna', practiceProfile(server, 'anna'), practiceProfile(server, 'ben'), practiceProfile(server)),
  }),
};

/**
 * Navigates before it renders, so the settings are the first thing shown. Signing in may still be
 * going on when this returns; tests that depend on it wait for it themselves.
 */
async function openProfiles(options: TestPageOptions) {
  const testPage = await startTestPage(options);
  testPage.root.navigation.toSettingsConnectionProfiles();
  testPage.show();
  return testPage;
}

/** Whom the server takes the page's requests for. */
const whoAmI = async ({ root }: TestPage) => (await root.settingsServerApi.requestPermissions({}).promise).identity;

/**
 * Expects a form in which "Authorize" is still off: the click switches it, and the number and
 * password are filled in after that.
 */
async function fillAccount(profileName: string, host: string, login: string, password = 'practice') {
  await field('Profile name').fill(profileName);
  await field('Server address').fill(host);
  await page.getByText('Authorize').click();
  await field('Number').fill(login);
  await field('Password').fill(password);
}

test('requests carry the token of the chosen profile, or none', async () => {
  const testPage = await openProfiles(withThreeProfiles);
  const { data } = testPage.root.profileStore.state;
  // Polled, since the page is already visible while anna is still being signed in.
  await expect.poll(() => whoAmI(testPage)).toBe('1001');

  await row('ben').click();
  // The user's data arrives after the click, so the test waits for ben's number before it looks at
  // the token and the permissions.
  await when(() => data.identityNumber === '1002');
  expect([await whoAmI(testPage), data.permissions.moderatePermission.conferenceNumbers]).toEqual(['1002', []]);

  await row('guest').click();
  // Nothing is awaited before this request: with the choice of the guest, anna's or ben's token
  // and data must already be gone.
  expect([await whoAmI(testPage), data.identityNumber, data.registrationPassword]).toEqual(['', undefined, undefined]);

  await row('anna').click();
  await when(() => data.identityNumber === '1001');
  expect(await whoAmI(testPage)).toBe('1001');
});

test('a profile that gave up its account while another was current is nobody', async () => {
  const testPage = await openProfiles(withThreeProfiles);
  // Anna has to be signed in first, or there would be no token of hers that could wrongly be used
  // later.
  await waitUntilSignedIn(testPage.root);
  await row('ben').click();
  await expect.poll(() => whoAmI(testPage)).toBe('1002');

  await button('Edit: anna').click();
  // Switches the account off in anna's form while ben is the current profile.
  await page.getByText('Authorize').click();
  await button('Save').click();
  await row('anna').click();
  // Had the token outlived the account, the server would still answer 1001 here.
  expect(await whoAmI(testPage)).toBe('');
});

test('the first profile that is added becomes current, a second one does not, and neither is stored unchecked', async () => {
  const testPage = await openProfiles({ stored: { ...IN_WORKSPACE, ...storeProfiles('Ben') } });
  const { server, root } = testPage;
  await row('Add profile').click();
  await expect.element(button('Save')).toBeDisabled();
  // A wrong password must be reported at its own field and leave the form open, with nothing
  // stored.
  await fillAccount('Work', server.host, 'ben', 'mistyped');
  await button('Save').click();
  await expect.element(field('Password')).toHaveAccessibleDescription('Password is invalid');
  expect(await findAccessibilityFaults()).toEqual([]);
  expect(root.connectionSettingsStore.getConnectionProfiles()).toEqual([]);
  // Now the password is right but the socket path answers 502, so the fault has to appear at the
  // server address instead.
  await server.command('fail', { path: '/auth/ws', status: 502 });
  await field('Password').fill('practice');
  await userEvent.keyboard('{Enter}');
  await expect.element(field('Server address')).toHaveAccessibleDescription('Failed to get data from the server');
  // The same form is saved again without retyping, which shows that a failed save leaves it
  // usable.
  await server.command('lift');
  await button('Save').click();
  await waitUntilSignedIn(root);

  await row('Add profile').click();
  await fillAccount('Other', server.host, 'clara');
  await button('Save').click();
  await expect.element(row('Other')).toBeVisible();
  expect(await findAccessibilityFaults()).toEqual([]);
  // Still ben's number: adding clara's profile stored it without switching to it.
  expect(await whoAmI(testPage)).toBe('1002');
});

test('a form is locked while it saves, and leaving it then stores nothing', async () => {
  const { server, root } = await openProfiles({ signedInAs: 'anna' });
  // Keeps the check that a save makes from ending, so that the locked form can be looked at and
  // left.
  await server.command('fail', { path: '/auth/ws', wait: true });
  await button('Edit: anna').click();
  // An unchanged form can be saved too.
  await button('Save').click();
  // The save has reached the server, so the form is surely in its locked state.
  await server.command('caught');
  await expect.element(field('Password')).toBeDisabled();
  await expect.element(button('Delete profile')).toBeDisabled();
  await button('Back').click();

  // A second save, this time with a changed name, is left halfway in the same manner. The first
  // one had no change that could show up.
  await button('Edit: anna').click();
  await field('Profile name').fill('Renamed');
  await button('Save').click();
  await expect.element(field('Password')).toBeDisabled();
  await button('Back').click();
  await expect.element(row('anna')).toBeVisible();
  // Both saves have been left by now. Letting the held requests through must not bring the new
  // name in afterwards.
  await server.command('lift');
  await button('Edit: anna').click();
  await expect.element(field('Profile name')).toHaveValue('anna');
  // The form and the store are both checked, as the row alone could be out of date.
  expect(root.connectionSettingsStore.currentConnectionProfile?.profileName).toBe('anna');
});

test('a confirmed certificate stays with its profile, which takes it along with its password and token', async () => {
  const first = await openProfiles({ shellApi: SELF_SIGNED, stored: { ...IN_WORKSPACE, ...storeProfiles('Ben') } });
  // The pair of address and fingerprint by which the shell is told about a certificate, first as
  // confirmed and at the end as not confirmed.
  const pair = { origin: first.server.host, fingerprint256: 'AB:CD' };
  await row('Add profile').click();
  await fillAccount('Work', first.server.host, 'ben');
  await button('Save').click();
  // Answers the question about the certificate; the save goes on after it.
  await button('Yes').click();
  await waitUntilSignedIn(first.root);

  // No question this time, and the trust is not lost over it.
  await button('Edit: Work').click();
  await field('Profile name').fill('Office');
  await button('Save').click();
  await expect.element(row('Office')).toBeVisible();

  const { root, shell, show } = await first.restart();
  await waitUntilSignedIn(root);
  // The list is compared as a whole, so a withdrawn confirmation or a second one would fail the
  // test.
  expect(shell.sent('sendCertificateConfirmation')).toEqual([[{ ...pair, isConfirmed: true }]]);
  // Counts stored entries by the prefix of their key, without looking at their contents. With one
  // account there are two.
  const countSecrets = () => Object.keys(localStorage).filter((key) => key.startsWith('credentials:')).length;
  expect(countSecrets()).toBe(2);

  root.navigation.toSettingsConnectionProfiles();
  show();
  await button('Edit: Office').click();
  await button('Delete profile').click();
  // Declining leaves the profile as it is, which is why the deletion can be asked for again right
  // after.
  await button('No').click();
  await button('Delete profile').click();
  // While the question is open nothing has been deleted yet.
  expect(root.hasAvailableRegularAuth()).toBe(true);
  await button('Yes').click();
  await expect.element(row('Add profile')).toBeVisible();
  // Polled, because the entries may vanish a little later than the row.
  await expect.poll(countSecrets).toBe(0);
  expect(shell.sent('sendCertificateConfirmation').at(-1)).toEqual([{ ...pair, isConfirmed: false }]);
  expect(root.getActiveAccessToken(pair.origin)).toBeFalsy();
  expect(root.profileStore.state.data.identityNumber).toBeUndefined();
});
