/*
 * Runs whole sign-ins, logouts and profile changes against a fake server and compares the
 * service's state, the requests that arrived and the tokens that are stored or sent. Each test
 * starts a service of its own, so request counts and token numbers begin anew. A failure put into
 * `server.failures` stays until it is deleted, while `holdNext` keeps back one answer until the
 * function it returned is called. `pass` moves time on in seconds, which lets the tests look at
 * both sides of a 30 s retry.
 */
import { deferred } from '@pelora/utils';
import { autorun } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import { BROKEN, LOST, MISSING, REFUSED } from '../testing/FakeServer';
import { run } from '../testing/run';
import { ANNA, BEN, keyOf, pass, SERVER, startService } from '../testing/startService';

test('after a sign-in, requests to the address that the user typed carry the token', async () => {
  const { state, server, signIn, sentToken, storedTokens, tokenCollection } = await startService();
  await signIn(ANNA);
  expect(server.requests).toEqual(['address', 'login']);
  expect([state.hasAuthorized(), state.hasAvailableRegularAuthByOrigin(`https://${SERVER}`)]).toEqual([true, true]);
  expect([sentToken(), storedTokens()]).toEqual(['anna-access-1', ['anna-refresh-1']]);
  // The token is filed under the address from the profile, so asking by the issuer's host must
  // find nothing.
  expect(tokenCollection.getActiveAccessToken('issuer.example.org')).toBeUndefined();
});

test('nothing is asked of the server until the browser knows its certificate', async () => {
  const { promise, resolve } = deferred();
  // `expect.unreachable` throws when called, so the sign-in may wait for readiness here but must
  // not ask for a certificate to be confirmed.
  const certificateTrustApi = { confirmProfileCertificate: () => expect.unreachable(), waitUntilReady: () => promise };
  const { state, server, signIn, sentToken } = await startService({ certificateTrustApi });
  await signIn(ANNA);
  await signIn(BEN);
  expect([state.hasInFlight(), server.requests]).toEqual([true, []]);
  resolve();
  await pass();
  // Ben's sign-in overtook Anna's while both were held up, so only one pair of requests leaves.
  // His token has number 1 because Anna's login never reached the server.
  expect([server.requests, sentToken()]).toEqual([['address', 'login'], 'ben-access-1']);
});

test.each([
  [REFUSED, 'INVALID_CREDENTIALS', true],
  [new SyntaxError('Unexpected token'), 'UNKNOWN', false],
])('a login that fails with %o is told as %s, and not tried again', async (failure, code, canRetry) => {
  const { state, server, signIn, storedTokens } = await startService();
  server.failures.login = failure;
  await signIn(ANNA);
  // Four retry periods of 30 s go by, so a timer left running would raise the login count above 1.
  await pass(120);
  expect([state.hasFailed(), state.getAuthorizationError()]).toEqual([true, code]);
  expect([state.hasCanRetryAuthorization(), server.count('login'), storedTokens()]).toEqual([canRetry, 1, []]);

  delete server.failures.login;
  // `canRetry` doesn't bar a new sign-in: it succeeds after `UNKNOWN` too, and the old error must
  // go with it.
  await signIn(ANNA);
  expect([state.hasAuthorized(), state.getAuthorizationError()]).toEqual([true, undefined]);
});

test.each([LOST, BROKEN, MISSING])('a login that meets %o is tried again at once, then every 30 s', async (failure) => {
  const { state, server, signIn } = await startService();
  server.failures.login = failure;
  await signIn(ANNA);
  // The second login is the immediate retry. The third comes at 30 s and the fourth at 60 s, so
  // the 59 s below end just before the fourth, which is the first to meet a healthy server.
  expect([state.hasWaitingServer(), server.count('login')]).toEqual([true, 2]);
  await pass(59);
  expect(server.count('login')).toBe(3);
  delete server.failures.login;
  await pass(1);
  expect([state.hasAuthorized(), state.getAuthorizationError()]).toEqual([true, undefined]);
  await pass(120);
  expect(server.count('login')).toBe(4);
});

test('a server that is away is asked again at once, then every 30 s, and gets the login when it is back', async () => {
  const { state, server, signIn } = await startService();
  server.failures.address = LOST;
  await signIn(ANNA);
  expect([state.hasWaitingServer(), server.requests]).toEqual([true, ['address', 'address']]);
  await pass(59);
  expect(server.requests).toHaveLength(3);
  delete server.failures.address;
  await pass(1);
  expect(state.hasAuthorized()).toBe(true);
  await pass(120);
  // The first three requests are the failed ones: the first try, the immediate retry and the one
  // at 30 s. The rest shows that a login follows the first good answer and that the asking then
  // ends.
  expect(server.requests.slice(3)).toEqual(['address', 'login']);
});

type Started = Awaited<ReturnType<typeof startService>>;

/**
 * Ways to take the ground from under Anna's sign-in. Both tests below use them, one while the
 * server is away and one while a login is unanswered.
 */
const overtakers: [string, (started: Started) => void][] = [
  ['a stop', ({ actions }) => actions.stopAuthorization.execute()],
  ['a logout', ({ actions }) => actions.logoutProfile.execute(keyOf(ANNA))],
  ['another profile', ({ actions }) => actions.activateProfileWithoutAuthorization.execute(keyOf(BEN))],
  ['a new password', ({ profilesRegistry }) => profilesRegistry.updateProfiles([{ ...ANNA, password: 'other' }])],
  ['the end of the service', ({ service }) => service.destroy()],
];

test.each(overtakers)('%s ends the wait for the server', async (_, overtake) => {
  const started = await startService();
  const { server } = started;
  server.failures.address = LOST;
  await started.signIn(ANNA);
  overtake(started);
  // With the failure gone, a retry that survived would succeed and show up as further requests.
  // The two expected ones were made before the overtaking.
  delete server.failures.address;
  await pass(120);
  expect(server.requests).toEqual(['address', 'address']);
});

test.each(overtakers)('a login that is answered after %s leaves no token', async (_, overtake) => {
  const started = await startService();
  // The hold applies to the next login, so it has to be in place before the sign-in starts.
  const answer = started.server.holdNext('login');
  await started.signIn(ANNA);
  overtake(started);
  // The server grants the login, but only after its sign-in has lost its claim, so the token must
  // be neither sent nor stored.
  answer();
  await pass();
  expect([started.sentToken(), started.storedTokens()]).toEqual([undefined, []]);
});

test('a late refusal of the old password spoils no newer sign-in', async () => {
  const { state, server, signIn } = await startService();
  const answerFirst = server.holdNext('login');
  await signIn(ANNA, 'wrong');
  const answerSecond = server.holdNext('login');
  await signIn(ANNA);
  // The refusal arrives while the second login is still open. Were it applied, the machine would
  // go to `failed`, where it takes no `AUTHORIZATION_SUCCESS`, and the good answer would be lost.
  answerFirst();
  await pass();
  answerSecond();
  await pass();
  expect(state.hasAuthorized()).toBe(true);
});

test("requests carry the current profile's token or none, and going back needs no server", async () => {
  const { server, signIn, sentToken } = await startService();
  await signIn(ANNA);
  const answer = server.holdNext('login');
  await signIn(BEN);
  // While Ben's login is open, requests must go out without a token rather than with Anna's.
  expect(sentToken()).toBeUndefined();
  answer();
  await pass();
  expect(sentToken()).toBe('ben-access-2');
  await signIn(ANNA);
  // Anna and Ben cost two requests each, an address check and a login. Anna's return adds none and
  // brings back her first token.
  expect([sentToken(), server.requests.length]).toEqual(['anna-access-1', 4]);
});

test('starting the signed-in profile again shows nobody a moment of being signed out', async () => {
  const { state, signIn, tokenCollection } = await startService();
  await signIn(ANNA);
  const seen: boolean[] = [];
  const onTokenChanged = vi.fn();
  // `autorun` runs once right away and again on each observed change, so even a `false` that lasts
  // for one synchronous step would be kept in `seen`.
  onTestFinished(autorun(() => void seen.push(state.hasAuthorized() && state.hasAvailableRegularAuth())));
  tokenCollection.subscribeActiveRegularToken(onTokenChanged);
  await signIn(ANNA);
  expect(seen).not.toContain(false);
  expect(onTokenChanged).not.toHaveBeenCalled();
});

test('a profile that holds a token becomes anonymous only by a logout, which takes effect at once', async () => {
  const { state, actions, server, signIn, sentToken, storedTokens } = await startService();
  await signIn(ANNA);
  await signIn(BEN);
  // Ben is the active profile now, yet Anna still holds a stored token, and that is enough for the
  // refusal.
  expect(await run(actions.activateProfileWithoutAuthorization, keyOf(ANNA))).toBe('refused');

  actions.logoutProfile.execute(keyOf(ANNA));
  expect(sentToken()).toBe('ben-access-2');
  actions.activateProfileWithoutAuthorization.execute(keyOf(ANNA));
  expect([state.hasUnauthorized(), state.getAuthorizationError()]).toEqual([true, 'ACTIVE_AUTH_MISSING']);
  // All of this is read in the same turn as the logout, before a revoke has reached the server.
  // The local effects therefore can't depend on its answer.
  expect([sentToken(), storedTokens(), server.count('revoke')]).toEqual([undefined, ['ben-refresh-2'], 0]);
});

test('a sign-in may follow a logout without a wait', async () => {
  const { state, actions, signIn, sentToken } = await startService();
  await signIn(ANNA);
  actions.logoutProfile.execute(keyOf(ANNA));
  expect([state.hasUnauthorized(), sentToken()]).toEqual([true, undefined]);
  await signIn(ANNA);
  // Number 2 shows that a new login took place and that the token from before the logout was not
  // used again.
  expect([state.hasAuthorized(), sentToken()]).toEqual([true, 'anna-access-2']);
});

test('a deleted profile takes its token along, and the machine with it only if it was the active one', async () => {
  const { state, profilesRegistry, signIn, sentToken, storedTokens } = await startService();
  await signIn(ANNA);
  await signIn(BEN);
  // The list replaces the former one, so leaving Anna out deletes her. She isn't active, so the
  // machine stays `authorized` for Ben; the empty list then removes the active key and leads to
  // `ready`.
  profilesRegistry.updateProfiles([BEN]);
  expect([state.hasAuthorized(), storedTokens()]).toEqual([true, ['ben-refresh-2']]);
  profilesRegistry.updateProfiles([]);
  expect([state.hasReady(), state.getActiveAuthorizationKey()]).toEqual([true, undefined]);
  expect([sentToken(), storedTokens()]).toEqual([undefined, []]);
});

test('wishes that make no sense are refused', async () => {
  const { actions, server } = await startService();
  const { startAuthorizationForProfile: start } = actions;
  const tokens = { ...server.issue('anna'), origin: SERVER, serverUrl: SERVER };
  // `canExecute` is asked and nothing is executed. A single `true` among the answers fails the
  // test.
  expect([
    start.canExecute(keyOf(ANNA)),
    start.canExecute({ ...keyOf(ANNA), options: { strategy: 'oauth' } }),
    actions.logoutProfile.canExecute({ authorizationKey: 'unknown' }),
    actions.stopAuthorization.canExecute(),
    actions.completeExternalOAuthAuthorization.canExecute({ ...keyOf(ANNA), tokens }),
  ]).not.toContain(true);
});
