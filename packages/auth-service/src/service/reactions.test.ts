/*
 * Starts the whole authorization service over a fake server and an in-memory store, then checks
 * how its reactions behave at the edges: a slow or failed start, a failed save, the end of the
 * service, and conference tokens. Time is faked, so nothing moves until a test awaits pass() or
 * signIn(). Expectations read the machine's state together with the token a request would carry
 * and the tokens left in storage.
 */
import { deferred } from '@pelora/utils';
import { observable, runInAction, when } from 'mobx';
import { expect, test, vi } from 'vitest';

import type { ConferenceConnection } from '../contracts';
import { ANNA, BEN, keyOf, MemoryTokenStorage, pass, SERVER, startService } from '../testing/startService';

/**
 * Hands back a service still stuck in its initialisation, since storage.open waits for the
 * deferred. The stored tokens are issued in list order: anna-refresh-1, then ben-refresh-2.
 */
async function startSlowly() {
  const storage = new MemoryTokenStorage();
  const opening = deferred();
  storage.open = () => opening.promise;
  return { opening, ...(await startService({ storage, stored: [ANNA, BEN] })) };
}

test('the start takes the newest profiles, and drops the tokens of all others', async () => {
  const { opening, state, actions, profilesRegistry, storedTokens } = await startSlowly();
  // A new password gives Ben another authorization key, so ben-refresh-2, stored under the old
  // key, belongs to no current profile and goes. The changed Ben then has no token to be activated
  // with and ends up unauthorized.
  const changedBen = { ...BEN, password: 'new' };
  profilesRegistry.updateProfiles([ANNA, changedBen]);
  expect([state.hasInitializing(), actions.logoutProfile.canExecute(keyOf(ANNA))]).toEqual([true, false]);
  // As the page does it: within the very step that ends the initialisation.
  when(
    () => state.hasReady(),
    () => actions.activateProfileWithoutAuthorization.execute(keyOf(changedBen)),
  );
  opening.resolve();
  await pass();
  expect([state.hasUnauthorized(), storedTokens()]).toEqual([true, ['anna-refresh-1']]);
});

test('a database that fails to open can be tried again, and loses nothing', async () => {
  const { opening, state, actions, storage, signIn, server } = await startSlowly();
  opening.reject(new Error('Disk full'));
  await pass();
  // The storage still returns the same rejected promise, so this retry fails as well and the state
  // must come back to INIT_FAILED.
  state.retryInitialize();
  await pass();
  expect([state.hasInitFailed(), state.getAuthorizationError()]).toEqual([true, 'INIT_FAILED']);
  expect(actions.logoutProfile.canExecute(keyOf(ANNA))).toBe(false);

  storage.open = () => Promise.resolve();
  state.retryInitialize();
  await pass();
  // No login request is counted because the refresh token stored before the failures still serves
  // the sign-in.
  await signIn(ANNA);
  expect([state.hasAuthorized(), server.count('login')]).toEqual([true, 0]);
});

test('a token that cannot be saved still serves', async () => {
  const { storage, signIn, sentToken } = await startService();
  storage.putIntoCollection = () => Promise.reject(new Error('Disk full'));
  await signIn(ANNA);
  expect(sentToken()).toBe('anna-access-1');
});

test('an ended service leaves no timer and no token in memory, and keeps what it stored', async () => {
  const { service, signIn, sentToken, storedTokens } = await startService();
  await signIn(ANNA);
  // Ending clears the tokens in memory without saving, which is why storage still holds
  // anna-refresh-1.
  service.destroy();
  await pass();
  expect([vi.getTimerCount(), sentToken(), storedTokens()]).toEqual([0, undefined, ['anna-refresh-1']]);
});

function createConnection() {
  // Observable, because the reaction under test follows getConferenceToken() through MobX; a plain
  // variable would never report a new token.
  const token = observable.box<string | undefined>();
  let listeners: Parameters<ConferenceConnection['subscribeEnterConference']>[0] | undefined;
  return {
    getConferenceToken: () => token.get(),
    getSipServerUrl: () => SERVER,
    subscribeEnterConference(given: typeof listeners) {
      listeners = given;
      return () => (listeners = undefined);
    },
    setToken: (value: string) => runInAction(() => token.set(value)),
    enter: () => listeners?.onEnterConference(),
    leave: () => listeners?.onLeaveConference(),
    refuseConferenceToken: vi.fn<(token: string) => void>(),
  };
}

test("a conference's token serves while the call is in it and no account does", async () => {
  const [user, session] = [createConnection(), createConnection()];
  const { state, actions, signIn, sentToken, tokenCollection } = await startService({
    connectionStateStores: [user, session],
  });
  session.setToken('room-1');
  // A token alone is not enough: the connection is followed only from the moment it enters the
  // conference.
  expect(sentToken()).toBeUndefined();
  session.enter();
  expect(sentToken()).toBe('room-1');
  tokenCollection.handleRefusedToken('room-1');
  expect(session.refuseConferenceToken.mock.calls).toEqual([['room-1']]);
  session.setToken('room-2');
  // The account now goes first for the same server, while room-2 stays in reserve and takes over
  // again after the logout.
  await signIn(ANNA);
  expect([sentToken(), state.hasAvailableReserveAuthByOrigin(SERVER)]).toEqual(['anna-access-1', true]);
  actions.logoutProfile.execute(keyOf(ANNA));
  expect([sentToken(), state.hasAvailableAnyAuthByOrigin('elsewhere')]).toEqual(['room-2', false]);
  session.leave();
  // Set after leaving, so nothing may pick it up.
  session.setToken('room-3');
  expect([sentToken(), state.hasAvailableReserveAuth()]).toEqual([undefined, false]);
});
