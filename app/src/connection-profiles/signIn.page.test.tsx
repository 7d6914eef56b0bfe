/*
 * Runs the whole client in a browser page against a practice server and checks how sign-in starts,
 * is renewed, fails and recovers. A test starts a page, makes chosen server paths fail with the
 * `fail` command until `lift`, and then watches the stores of `root`, what the shell was sent, or
 * the visible page. Where the start itself is under test, the failure is set up first and the page
 * is restarted into it. Long pauses are skipped by moving faked timers.
 */
import { autorun, when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import {
  IN_WORKSPACE,
  practiceProfile,
  startQuietPage,
  startTestPage,
  storeProfiles,
  type TestPage,
  waitUntilRegistered,
  waitUntilSignedIn,
} from '../testing';

const button = (name: string) => page.getByRole('button', { name, exact: true });
const LOGIN = '/api/v1/auth/jwt';

test('a stored account gets its number, its SIP password, its rights and the features of its server', async () => {
  const { root } = await startTestPage({ signedInAs: 'anna' });
  const { data, hasModerator } = root.profileStore.state;
  expect(data).toMatchObject({ identityNumber: '1001', isAllowGroupCall: true });
  expect(data.registrationPassword).toBeTruthy();
  // One room with the right and one without: a check that gave the same answer for both would fail
  // here.
  expect(['3001', '3003'].map((room) => hasModerator(room))).toEqual([true, false]);
  await when(root.conferenceEditorCapability.hasAvailableConferenceEditor);
  expect(root.settingsServerFeaturesStore.hasAvailableChangeWatermark()).toBe(true);

  // Nothing is awaited between the removal and the two checks, so the features must go in the same
  // step as the profile.
  root.connectionSettingsStore.removeConnectionProfile('anna');
  expect(root.conferenceEditorCapability.isAvailableConferenceEditor).toBe(false);
  expect(root.settingsServerFeaturesStore.hasAvailableChangeWatermark()).toBe(false);
});

test('a new display name shows nobody a moment of being signed out', async () => {
  const { root } = await startTestPage({ signedInAs: 'anna' });
  const seen = new Set<unknown>();
  // The autorun runs again whenever what it reads changes. Even a short sign-out would add `false`
  // to the set, and another token id would add a second value, so a size of 1 proves that neither
  // happened.
  onTestFinished(autorun(() => void seen.add(root.hasAvailableRegularAuth() && root.getRegularTokenId())));
  root.connectionSettingsStore.setDisplayName('Anna B');
  await when(root.authorizationService.state.hasAuthorized);
  expect(seen.size).toBe(1);
});

test('a server error while the profile is loaded again leaves the user who she is', async () => {
  const { root, server, shell } = await startTestPage({ signedInAs: 'anna' });
  await server.command('fail', { path: '/api/v2/auth/self', status: 502 });
  root.profileStore.executableActions.refresh.execute();
  // Waits until the failed load has been handled. Without this the number would be checked before
  // the error could have any effect.
  await expect.poll(shell.logText).toContain('retry scheduled');
  expect(root.profileStore.state.data.identityNumber).toBe('1001');
});

test('the directory system replaces the stored profiles, unless its record is incomplete', async () => {
  // The empty `objID` is what makes this record incomplete; the other fields are filled.
  const settings = { phoneNumber: 'ben', pswd: 'x', serverIP: '127.0.0.1:1', spostname: 'Ben', objID: '' };
  const stored = (server: { host: string }) => storeProfiles('Anna', practiceProfile(server));
  const first = await startTestPage({ stored, shellApi: { configORMA: { settings } } });
  expect(first.root.connectionSettingsStore.currentProfileId).toBe('guest');
  expect(first.root.appSettingsState.isInitialSetupMode).toBe(true);

  // The shell API was given this same object, so filling the field in place is how the restart
  // gets a complete record.
  settings.objID = 'post-7';
  const { root } = await first.restart();
  // `toMatchObject` also compares the length of an array, so this shows that the stored profile is
  // gone and not just joined by Ben's.
  expect(root.connectionSettingsStore.getConnectionProfiles()).toMatchObject([{ profileName: 'Ben: 127.0.0.1:1' }]);
  expect(root.connectionSettingsStore.displayName).toBe('Ben');
  expect(root.appSettingsState.isWorkspaceMode).toBe(true);
});

test('while the server is away the client says so, lets the profile be mended, and signs in once it is back', async () => {
  const first = await startTestPage({ signedInAs: 'anna' });
  await first.server.command('fail', { path: '/api/v1/address', status: 408 });
  // The timers are faked before the restart, so the pauses of the new page run on the faked clock.
  // `shouldAdvanceTime` lets that clock move along with real time, which keeps the page going
  // between the jumps.
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { root, server, show } = await first.restart();
  show();
  await expect.element(page.getByText('Connecting to server')).toBeVisible();
  await expect.element(page.getByText('The server is not responding')).toBeVisible();
  await button('Set up connection').click();
  await expect.element(page.getByLabelText('Server address')).toHaveValue(server.host);

  await server.command('lift');
  // Each poll moves the clock on by 5 seconds, so pauses between attempts pass quickly.
  // `advanceTimersByTime` returns `vi`, which is truthy, so the value polled is that of
  // `hasAvailableRegularAuth`.
  await expect.poll(() => vi.advanceTimersByTime(5000) && root.hasAvailableRegularAuth(), { interval: 200 }).toBe(true);
  await expect.element(page.getByText('Connecting to server')).not.toBeInTheDocument();
});

test('a token near its end is renewed unnoticed, and the new one is what requests carry', async () => {
  // `Date` is faked here too, since the test moves the clock close to the token's end.
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  onTestFinished(() => void vi.useRealTimers());
  const { root, server } = await startTestPage({ signedInAs: 'anna' });
  const { state } = root.authorizationService;
  const old = state.getAvailableRegularAuth()!.accessToken;
  const seen = new Set<unknown>();
  // Collects `false` for any moment without authorization, and otherwise the identity number. A
  // renewal that the user could notice would leave more than '1001' in the set.
  const stopWatching = autorun(
    () => void seen.add(state.hasAuthorized() && root.profileStore.state.data.identityNumber),
  );
  // With the login path failing, the new token has to come by another way than a fresh login. The
  // count of 0 at the end confirms that the login wasn't even tried.
  await server.command('fail', { path: LOGIN, status: 500 });

  // `expiresIn` is used as a point in time in seconds, hence the factor 1000. The clock lands 200
  // seconds before the end, and the 30 seconds that follow leave 170. Setting the time fires no
  // timers by itself, so the second step is needed to run those that are due.
  vi.setSystemTime((old.expiresIn - 200) * 1000);
  vi.advanceTimersByTime(30_000);
  await when(() => state.getAvailableRegularAuth()?.accessToken.token !== old.token);
  stopWatching();
  expect([...seen]).toEqual(['1001']);
  expect(root.getActiveAccessToken(server.host)).toBe(state.getAvailableRegularAuth()?.accessToken.token);
  expect(await server.command('lift')).toEqual({ count: 0 });
});

test('a server that no longer takes the token gets a new one at once, and the user stays who she is', async () => {
  const { root, server } = await startTestPage({ signedInAs: 'anna' });
  const old = root.getActiveAccessToken(server.host);
  // The refusal isn't lifted, so the user must stay signed in and keep her number while this path
  // still answers 401.
  await server.command('fail', { path: '/api/v1/profile', status: 401 });
  root.profileStore.executableActions.refresh.execute();
  await expect.poll(() => root.getActiveAccessToken(server.host)).not.toBe(old);
  expect([root.hasAvailableRegularAuth(), root.profileStore.state.data.identityNumber]).toEqual([true, '1001']);
});

test('a login that is refused says so, and "Retry" tries again', async () => {
  const { root, server, show } = await startTestPage({
    stored: (own) => ({
      ...IN_WORKSPACE,
      ...storeProfiles('Anna', practiceProfile(own), practiceProfile(own, 'anna')),
    }),
  });
  // Has to come before the switch to Anna's profile, which starts the login; otherwise that login
  // could succeed first.
  await server.command('fail', { path: LOGIN, status: 401 });
  root.connectionSettingsStore.setCurrentConnectionProfile({ uuid: 'anna' });
  await when(root.authorizationService.state.hasCanStartNewAuthFlow);
  show();
  const reason = page.getByRole('alert').getByText('Check your login and password in your connection profile');
  await expect.element(reason).toBeVisible();

  await button('Authorize').click();
  await expect.element(page.getByLabelText('Number')).toHaveValue('anna');
  // Lifted before "Retry" is pressed, so that the attempt it starts can succeed.
  await server.command('lift');
  await button('Retry').click();
  await waitUntilSignedIn(root);
  await expect.element(reason).not.toBeInTheDocument();
});

test('a connection that stays away for a minute is told once, on the desktop too, until it is back; so at a start', async () => {
  const first = await startQuietPage({ signedInAs: 'anna' });
  const { root, server, shell } = first;
  const listNotices = ({ notificationsStore }: TestPage['root']) =>
    notificationsStore.shownByType.info.map(({ message }) => message);
  // Closes both ways to a token, refresh and login. The 401 for the profile is what makes a client
  // that is still signed in notice, once it loads the profile again.
  const refuseLogin = async () => {
    for (const path of ['/api/v1/auth/refresh', LOGIN, '/api/v1/profile'])
      await server.command('fail', { path, status: 401 });
  };
  await waitUntilRegistered(root);
  vi.useFakeTimers({ shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await refuseLogin();
  root.profileStore.executableActions.refresh.execute();
  await when(() => !root.userConnectionStateStore.state.hasFurtherConnected());
  // 50 seconds are still too few for a notice; the next 10 complete the minute.
  vi.advanceTimersByTime(50_000);
  expect(listNotices(root)).toEqual([]);
  vi.advanceTimersByTime(10_000);
  expect(listNotices(root)).toEqual(['noConnectionToServer']);
  root.retryAuth();
  // Waits for the new attempt to be under way first, because the state after the previous failure
  // may still allow a new flow, and the next wait would then pass at once.
  await when(root.authorizationService.state.hasInFlight);
  await when(root.authorizationService.state.hasCanStartNewAuthFlow);
  vi.advanceTimersByTime(60_000);
  // A second failed attempt and another minute belong to the same outage, so the count stays at
  // one.
  expect(shell.sent('sendSystemNotify')).toHaveLength(1);

  // Earlier steps may have withdrawn notices already, so the test counts from here and expects
  // exactly one more.
  const withdrawals = shell.sent('withdrawSystemNotify').length;
  await server.command('lift');
  root.retryAuth();
  await waitUntilRegistered(root);
  expect([listNotices(root), shell.sent('withdrawSystemNotify').length]).toEqual([[], withdrawals + 1]);

  await refuseLogin();
  const next = await first.restart();
  await when(next.root.authorizationService.state.hasCanStartNewAuthFlow);
  vi.advanceTimersByTime(60_000);
  expect(next.shell.sent('sendSystemNotify')).toHaveLength(1);
  // Without the profile there is no connection to miss, so its notice has to go as well.
  next.root.connectionSettingsStore.removeConnectionProfile('anna');
  expect(listNotices(next.root)).toEqual([]);
});

test('a token database that can not be opened is told of, and "Retry" tries again', async () => {
  const first = await startTestPage({ signedInAs: 'anna' });
  // Taken before the spy replaces the method, since the mock passes other databases on to it. It
  // is bound because the browser's method needs `indexedDB` as its receiver.
  const openDatabase = indexedDB.open.bind(indexedDB);
  const open = vi.spyOn(indexedDB, 'open').mockImplementation((name, version) => {
    if (/token/i.test(name)) throw new DOMException('Disk full', 'UnknownError');
    return openDatabase(name, version);
  });
  onTestFinished(() => open.mockRestore());
  const { root, show } = await first.restart();
  show();
  await when(() => root.appState.isLoaded && root.authorizationService.state.hasInitFailed());
  // The database must open again before "Retry" is pressed. The restore registered above covers a
  // test that fails earlier.
  open.mockRestore();
  await button('Retry').click();
  await waitUntilSignedIn(root);
});
