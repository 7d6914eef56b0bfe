/*
 * Runs the service with real browser storage against a practice server, to check what one run of a
 * page leaves for the next. `startPage` stands for a page load: it builds all objects anew over
 * the same storage. `destroy` ends a run and keeps what is stored, while the clean-up after the
 * test empties it. Failures are ordered from the server by path and status with `command`.
 */
import { disableDebugChannels, enableDebugChannels } from '@pelora/features';
import { startOwnServer } from '@pelora/practice-server/page';
import { createCredentialStore } from '@pelora/sdk';
import { ServerApi } from '@pelora/vcs-api';
import { deleteDB } from 'idb';
import { when } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { AuthorizationStrategy } from './contracts';
import { computeAuthorizationKey, createAuthorizationService, ProfilesRegistry, TokenCollection } from './index';
import { run } from './testing/run';
import { TOKEN_DATABASE } from './tokens/TokenCollectionDatabase';

const clientId = 'pelora-desktop';
const ANNA = { login: 'anna', password: 'practice' };

/** One run of a page with one profile. Each call finds what the one before it stored. */
async function startPage(serverUrl: string, strategy: AuthorizationStrategy = 'loginPassword') {
  // The profile has neither login nor password, so its key depends on the id and the address
  // alone. Runs with different credentials therefore share one key and find the same stored
  // tokens.
  const profile = { profileId: 'work', serverUrl };
  const authorizationKey = computeAuthorizationKey(profile);
  // The key has to be the same in each run, or a later one couldn't read what an earlier one
  // stored.
  const credentialStore = createCredentialStore({ space: 'tokens', key: 'ab'.repeat(32) });
  const tokenCollection = new TokenCollection({ credentialStore });
  const serverApi = new ServerApi({ tokenCollection });
  const profilesRegistry = new ProfilesRegistry({
    strategy,
    // Reports the one profile as soon as the registry subscribes and never again, so there is
    // nothing to unsubscribe from.
    subscribeToProfileChanges(update) {
      update([profile]);
      return () => {};
    },
  });
  const service = createAuthorizationService({
    serverApi,
    tokenCollection,
    profilesRegistry,
    clientId,
    connectionStateStores: [],
  });
  const { state, executableActions: actions } = service;
  onTestFinished(async () => {
    // Tests that ended a run themselves make this the second `destroy` of that service, so it has
    // to bear being repeated.
    service.destroy();
    localStorage.clear();
    await deleteDB(TOKEN_DATABASE.databaseName);
  });
  // Before this the machine may still be initializing, a state in which it takes neither a token
  // nor server work.
  await when(() => state.hasReady());
  return {
    ...service,
    actions,
    serverApi,
    authorizationKey,
    start: (credentials = ANNA) =>
      run(actions.startAuthorizationForProfile, {
        authorizationKey,
        options: { strategy, getLoginPasswordTokens: () => credentials },
      }),
    /** Whom the server takes a request without a token of its own to come from. */
    whoAmI: async () => (await serverApi.getUserInfo({ serverUrl }).promise).userName,
  };
}

/**
 * Serves two ends: it gets refused, and where a sign-in succeeds in spite of it, it proves that a
 * stored token was used. The log test searches for this text, so it must not occur in ordinary
 * messages.
 */
const WRONG = { ...ANNA, password: 'quince-marmalade' };

test('a password signs in once; later runs use the refresh token, until the server has forgotten it', async () => {
  const server = await startOwnServer();
  // The tokens' issuer calls itself by its number.
  const serverUrl = `localhost:${server.port}`;
  const first = await startPage(serverUrl);
  await first.start(WRONG);
  expect(first.state.getAuthorizationError()).toBe('INVALID_CREDENTIALS');
  await first.start();
  await first.serverApi.contactsAPI.getContactsFromServer({ serverUrl });
  first.destroy();

  // The second round depends on what the first one left in storage, so a refresh that stored
  // nothing usable would show here.
  for (let restarts = 0; restarts < 2; restarts += 1) {
    const later = await startPage(serverUrl);
    await later.start(WRONG);
    expect(later.state.hasAuthorized()).toBe(true);
    later.destroy();
  }

  await server.restart();
  const last = await startPage(serverUrl);
  // The right password is needed this time: the restarted server no longer knows the refresh
  // token, and the sign-in has to fall back on a login.
  await last.start();
  expect(last.state.hasAuthorized()).toBe(true);
  await last.serverApi.contactsAPI.getContactsFromServer({ serverUrl });
});

test.each([408, 500])('a login that meets status %i does not blame the password, and waits', async (status) => {
  const server = await startOwnServer();
  await server.command('fail', { path: '/api/v1/auth/jwt', status });
  const page = await startPage(server.host);
  await page.start();
  // If the password were blamed, the state would be `failed`, this promise would stay open and the
  // test would time out.
  await when(page.state.hasWaitingServer);
});

test("the identity provider's tokens are taken, refreshed after a restart, and revoked at the logout", async () => {
  const { host: serverUrl, command } = await startOwnServer();
  const first = await startPage(serverUrl, 'oauth');
  const { authorizationKey } = first;
  const client = { serverUrl, clientId, redirectUri: 'pelora://auth' };
  // Gets the tokens past the service, as an outside sign-in would, and then hands them over as its
  // result.
  const result = await first.serverApi.explicit.authorizeByLoginPassword({ ...client, ...ANNA }).promise;
  await run(first.actions.completeExternalOAuthAuthorization, { authorizationKey, tokens: { ...result, serverUrl } });
  expect(await first.whoAmI()).toBe('Anna Berg');
  first.destroy();

  const second = await startPage(serverUrl, 'oauth');
  // The OAuth refresh must not use this path. With it broken, the second run can only sign in
  // through another one.
  await command('fail', { path: '/api/v1/auth/refresh', status: 500 });
  await second.start(WRONG);
  expect(await second.whoAmI()).toBe('Anna Berg');
  const { refreshToken = '' } = second.state.getAvailableRegularAuth() ?? {};
  expect(refreshToken).not.toBe(result.refreshToken);

  const { explicit } = second.serverApi;
  // The spy lets the call through and keeps its result, which gives the test a promise for the
  // revoke request itself.
  const logout = vi.spyOn(explicit, 'logout');
  await run(second.actions.logoutProfile, { authorizationKey });
  // The refresh at the end proves something only once the server has dealt with the revoke.
  await logout.mock.results[0]?.value.promise;
  await expect(second.whoAmI()).rejects.toMatchObject({ id: 'ID_401_ERROR' });
  // Goes to the server with the old refresh token in hand, because an emptied local store wouldn't
  // show that the token was revoked there.
  await expect(explicit.refreshOAuthTokens({ ...client, refreshToken }).promise).rejects.toBeDefined();
});

test('with every channel on, no log holds a password, a token or a key', async () => {
  const lines: unknown[] = [];
  // Keeps every value that reaches the console or the log file, so both outlets are searched as
  // one.
  const keep = (...values: unknown[]) => void lines.push(values);
  const spies = (['debug', 'log', 'info', 'warn', 'error'] as const).map((name) =>
    vi.spyOn(console, name).mockImplementation(keep),
  );
  vi.stubGlobal('shellApi', { sendLogToFile: keep });
  enableDebugChannels('*');
  onTestFinished(() => {
    disableDebugChannels();
    vi.unstubAllGlobals();
    spies.forEach((spy) => spy.mockRestore());
  });

  const server = await startOwnServer();
  const first = await startPage(server.host);
  await first.start(WRONG);
  await first.start();
  const regular = first.state.getAvailableRegularAuth();
  first.destroy();
  const { actions, authorizationKey, start } = await startPage(server.host);
  // Errors are where request details could slip into a log, so several are provoked: a refused
  // password above, a refresh that meets 408 here, and one refused with 401 below.
  await server.command('fail', { path: '/api/v1/auth/refresh', status: 408 });
  await run(actions.requestProfileAccessToken, { authorizationKey, signal: new AbortController().signal });
  await server.command('lift');
  await server.command('fail', { path: '/api/v1/auth/refresh', status: 401 });
  await start(WRONG);

  const text = JSON.stringify(lines);
  // These texts must be found first; with logging silent, the absence of the secrets would prove
  // nothing.
  for (const step of ['authorizeLoginPassword error', 'ID_408_ERROR', 'reissueLoginPasswordRefresh error'])
    expect(text).toContain(step);
  for (const secret of [WRONG.password, authorizationKey, regular?.refreshToken, regular?.accessToken.token])
    expect(text).not.toContain(secret);
});
