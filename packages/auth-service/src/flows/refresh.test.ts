/*
 * Follows refresh tokens through a restart, a long session and requests by callers that bypass the
 * machine. A test starts its own service with a fake server, sets failures or holds answers back,
 * moves the clock by seconds, and then compares tokens, request counts and state. Token numbers
 * count the server's issues across profiles, with stored tokens first: after a stored
 * 'anna-refresh-1', 'anna-access-2' means that exactly one new issue took place.
 */
import { autorun } from 'mobx';
import { describe, expect, onTestFinished, test, vi } from 'vitest';

import { BROKEN, LOST, MISSING, REFUSED } from '../testing/FakeServer';
import { CANCELED } from '../testing/run';
import { ANNA, BEN, keyOf, pass, startService } from '../testing/startService';

describe('after a restart', () => {
  test('the stored token signs in, without the password', async () => {
    const { server, signIn, sentToken, storedTokens } = await startService({ stored: [ANNA] });
    await signIn(ANNA);
    expect(server.requests).toEqual(['address', 'refresh']);
    expect([sentToken(), storedTokens()]).toEqual(['anna-access-2', ['anna-refresh-2']]);
  });

  test('a token that the server has forgotten is replaced by one login', async () => {
    const { state, server, signIn, sentToken } = await startService({ stored: [ANNA] });
    // The server now knows none of its tokens, so the refresh fails for good and the sign-in falls
    // back on the password. The failed refresh issued nothing, which is why the login's token has
    // number 2.
    server.owners.clear();
    await signIn(ANNA);
    expect(server.requests).toEqual(['address', 'refresh', 'login']);
    expect([state.hasAuthorized(), sentToken()]).toEqual([true, 'anna-access-2']);
  });

  test('if that login is refused, the token goes and the user may retry', async () => {
    const { state, server, signIn, storedTokens } = await startService({ stored: [ANNA] });
    // The login's refusal decides here. The broken refresh alone would have left the token in
    // place, as it does for callers below.
    Object.assign(server.failures, { refresh: BROKEN, login: REFUSED });
    await signIn(ANNA);
    expect([state.hasUnauthorized(), state.hasTokenRefreshFailed(), state.hasCanRetryAuthorization()]).not.toContain(
      false,
    );
    expect(storedTokens()).toEqual([]);
  });

  // None of these login failures is a verdict on the password, so the reissue rethrows them and
  // both password and token stay for the next round. That holds even where the refresh itself was
  // refused, because the token is emptied only after the login has been judged.
  test.each([
    [BROKEN, LOST],
    [BROKEN, BROKEN],
    [REFUSED, BROKEN],
    [MISSING, MISSING],
  ])('a refresh that fails with %o and a login with %o are tried again every 30 s', async (refresh, login) => {
    const { state, server, signIn, storedTokens } = await startService({ stored: [ANNA] });
    Object.assign(server.failures, { refresh, login });
    await signIn(ANNA);
    // Logins run at the start and at 30 s, which makes two. The one second added below reaches the
    // third round, at 60 s.
    await pass(59);
    expect([state.hasWaitingServer(), server.count('login'), storedTokens()]).toEqual([true, 2, ['anna-refresh-1']]);
    // The refresh goes on failing, so it is the third login that signs in.
    delete server.failures.login;
    await pass(1);
    expect([state.hasAuthorized(), server.count('login')]).toEqual([true, 3]);
  });

  test('a refresh that keeps getting lost is repeated once at once, then every 30 s, and keeps its token', async () => {
    const { state, server, signIn, storedTokens } = await startService({ stored: [ANNA] });
    // A lost request is a temporary failure, which is rethrown before the password comes into
    // play. The login count therefore stays at 0 to the end.
    server.failures.refresh = LOST;
    await signIn(ANNA);
    await pass(29);
    expect([state.hasWaitingServer(), server.count('refresh'), storedTokens()]).toEqual([true, 2, ['anna-refresh-1']]);
    // This makes 60 s in all: the rounds at 30 s and 60 s add one refresh each to the two at the
    // start.
    await pass(31);
    expect(server.count('refresh')).toBe(4);
    delete server.failures.refresh;
    await pass(30);
    expect([state.hasAuthorized(), server.count('login')]).toEqual([true, 0]);
  });

  test('a refresh that another profile overtakes is aborted and tells nothing', async () => {
    const { state, server, signIn, sentToken } = await startService({ stored: [ANNA] });
    const answer = server.holdNext('refresh');
    await signIn(ANNA);
    await signIn(BEN);
    // The answer arrives after the abort, when BEN is already signed in, and must change neither
    // the active profile nor the token that is sent.
    answer();
    await pass();
    expect([server.aborted, sentToken()]).toEqual([['refresh'], 'ben-access-2']);
    expect(state.getAvailableRegularTokenId()).toBe(keyOf(BEN).authorizationKey);
  });
});

describe('while signed in', () => {
  test('a token is renewed unnoticed five minutes before its end, again and again', async () => {
    const { state, server, signIn, sentToken } = await startService();
    await signIn(ANNA);
    const seen: boolean[] = [];
    // An autorun runs once at the start and again when something it observed changes. A single
    // true at the end means that two renewals passed without the machine showing either a lost
    // sign-in or work in flight.
    onTestFinished(autorun(() => void seen.push(state.hasAuthorized() && !state.hasInFlight())));
    // A token lasts 3600 s and is renewed 300 s before that, so 3299 s is the last moment of the
    // first one.
    await pass(3299);
    expect(sentToken()).toBe('anna-access-1');
    await pass(1);
    expect([sentToken(), state.getAvailableRegularAuth()?.accessToken.token]).toEqual([
      'anna-access-2',
      'anna-access-2',
    ]);
    await pass(3300);
    expect([sentToken(), server.count('login'), seen]).toEqual(['anna-access-3', 1, [true]]);
  });

  test('the old token serves while the server is away, and only one refresh waits for it', async () => {
    const { state, server, signIn, sentToken } = await startService();
    await signIn(ANNA);
    server.failures.address = LOST;
    // This lies between the renewal due at 3300 s and the token's end at 3600 s, so the old token
    // is still good.
    await pass(3400);
    expect([state.hasAuthorized(), state.getAuthorizationError()]).toEqual([true, 'SERVER_UNAVAILABLE']);
    expect(sentToken()).toBe('anna-access-1');
    delete server.failures.address;
    // One polling interval is sure to contain a poll. The single refresh counted afterwards shows
    // that the rounds which failed at the address sent none.
    await pass(30);
    expect([sentToken(), state.getAuthorizationError()]).toEqual(['anna-access-2', undefined]);
    expect(server.count('refresh')).toBe(1);
  });

  test('a token that expires while its refreshes get lost is followed by a login, as soon as one gets through', async () => {
    const { state, server, signIn, sentToken } = await startService();
    await signIn(ANNA);
    Object.assign(server.failures, { refresh: LOST, login: LOST });
    // One second before its end the token still serves, and the lost refreshes have led to no
    // login beyond the first.
    await pass(3599);
    expect([sentToken(), server.count('login')]).toEqual(['anna-access-1', 1]);
    // Past 3600 s there is no valid token left to protect, and the password is tried although the
    // refreshes are merely lost: two more logins, three in all.
    await pass(59);
    expect([state.hasAuthorized(), server.count('login')]).toEqual([true, 3]);
    delete server.failures.login;
    await pass(30);
    expect([state.hasAuthorized(), sentToken()]).toEqual([true, 'anna-access-2']);
  });

  test.each(['loginPassword', 'oauth'] as const)('a server error signs nobody out (%s)', async (strategy) => {
    const { state, server, requestToken, tokenCollection, signIn } = await startService({ stored: [ANNA], strategy });
    await signIn(ANNA);
    // The strategy decides which of the two refresh requests is sent, so both are broken for the
    // sake of one test body.
    Object.assign(server.failures, { refresh: BROKEN, oauthRefresh: BROKEN, login: BROKEN });
    tokenCollection.handleRefusedToken('anna-access-2');
    await pass(10);
    expect(state.hasAuthorized()).toBe(true);
    // An undefined entry means no failure. The login stays broken, so 'anna-access-3' has to come
    // from the refresh that is repeated 30 s after the first.
    Object.assign(server.failures, { refresh: undefined, oauthRefresh: undefined });
    await pass(20);
    expect([state.hasAuthorized(), await requestToken(ANNA)]).toEqual([true, 'anna-access-3']);
  });

  test('an account that the server no longer accepts is signed out, and its password tried once', async () => {
    const { state, server, signIn, sentToken } = await startService();
    await signIn(ANNA);
    Object.assign(server.failures, { refresh: REFUSED, login: REFUSED });
    // Time enough for a repeated login to show. One login signed in and one answered the refused
    // refresh at 3300 s; its refusal removed the password's provider, so the count rests at 2.
    await pass(7200);
    expect([state.hasTokenRefreshFailed(), state.hasCanRetryAuthorization()]).toEqual([true, true]);
    expect([sentToken(), server.count('login')]).toEqual([undefined, 2]);
  });

  test('a token that the server has forgotten is replaced at once, by one login for all who were refused', async () => {
    const { state, server, signIn, sentToken, tokenCollection } = await startService();
    // Two requests that were sent with the same token report it twice, and the second report must
    // not cost another refresh.
    const refuse = async (token: string) => {
      tokenCollection.handleRefusedToken(token);
      tokenCollection.handleRefusedToken(token);
      await pass();
    };
    await signIn(ANNA);
    server.owners.clear();
    await refuse('anna-access-1');
    expect([sentToken(), state.hasAuthorized(), server.count('login')]).toEqual(['anna-access-2', true, 2]);
    await refuse('anna-access-1');
    // This one wasn't refused for its age.
    await refuse('anna-access-2');
    // Still the refresh from the first refusal: 'anna-access-1' had already been replaced when it
    // was reported again, and 'anna-access-2' had just been issued.
    expect(server.count('refresh')).toBe(1);
    // Whoever sets the clock back must not wait until it is that late again.
    vi.setSystemTime('2029-12-31T00:00:00Z');
    await pass(30);
    await refuse('anna-access-2');
    expect([sentToken(), server.count('refresh')]).toEqual(['anna-access-3', 2]);
  });

  test('the schedule outlives a refresh that was overtaken', async () => {
    const { server, signIn, sentToken } = await startService();
    await signIn(ANNA);
    // This answer is never released, so the first refresh cannot finish and 'anna-access-2' has to
    // come from a later request.
    server.holdNext('refresh');
    await pass(3300);
    await signIn(ANNA);
    await pass(30);
    expect(sentToken()).toBe('anna-access-2');
  });
});

describe('callers', () => {
  test('share one refresh of a profile that is not active, and later ones need none', async () => {
    const { state, server, requestToken, sentToken } = await startService({ stored: [BEN] });
    expect(await Promise.all([requestToken(BEN), requestToken(BEN)])).toEqual(['ben-access-2', 'ben-access-2']);
    // BEN's token is now reused, and ANNA, who has none, gets undefined rather than a login.
    // Neither call adds to the requests.
    expect([await requestToken(BEN), await requestToken(ANNA)]).toEqual(['ben-access-2', undefined]);
    expect([server.requests, state.hasReady(), sentToken()]).toEqual([['refresh'], true, undefined]);
    // Nothing renews the token of an inactive profile on a schedule, so it is the next caller that
    // does, from 300 s before its end.
    await pass(3300);
    expect(await requestToken(BEN)).toBe('ben-access-3');
  });

  test('leave one by one, and the last one takes the request along', async () => {
    const { server, requestToken, storedTokens } = await startService({ stored: [BEN] });
    server.holdNext('refresh');
    const [first, second] = [new AbortController(), new AbortController()];
    const outcomes = [requestToken(BEN, first.signal), requestToken(BEN, second.signal)];
    first.abort();
    expect(server.aborted).toEqual([]);
    second.abort();
    // The third caller brings a signal that is already aborted and is cancelled without a request,
    // so the list still holds one refresh.
    expect(await Promise.all([...outcomes, requestToken(BEN, first.signal)])).toMatchObject([
      CANCELED,
      CANCELED,
      CANCELED,
    ]);
    expect([server.requests, server.aborted, storedTokens()]).toEqual([['refresh'], ['refresh'], ['ben-refresh-1']]);
  });

  // The first three failures say nothing final about the token: the caller gets the error and the
  // token stays. A refusal empties the token and yields undefined, without a login, because no
  // sign-in belongs to the group.
  test.each([
    [LOST, { error: LOST }, ['ben-refresh-1']],
    [BROKEN, { error: BROKEN }, ['ben-refresh-1']],
    [MISSING, { error: MISSING }, ['ben-refresh-1']],
    [REFUSED, undefined, []],
  ])('meet %o without moving the machine', async (failure, outcome, left) => {
    const { state, server, signIn, requestToken, storedTokens } = await startService({ stored: [BEN] });
    await signIn(ANNA);
    server.failures.refresh = failure;
    expect(await requestToken(BEN)).toEqual(outcome);
    expect([state.hasAuthorized(), storedTokens()]).toEqual([true, [...left, 'anna-refresh-2']]);
  });

  test.each([
    ['takes', undefined, ['refresh', 'address']],
    ['refuses', REFUSED, ['refresh', 'address', 'login']],
  ])('share their refresh with a sign-in that is still checking a server that %s it', async (_, failure, requests) => {
    const { state, server, signIn, requestToken } = await startService({ stored: [ANNA] });
    server.failures.refresh = failure;
    // The caller's refresh goes out without a server check, which is why 'refresh' stands before
    // 'address' in both rows.
    const [answerRefresh, answerAddress] = [server.holdNext('refresh'), server.holdNext('address')];
    const token = requestToken(ANNA);
    await signIn(ANNA);
    answerRefresh();
    await pass();
    // In the refused row the refresh has failed by now, but its group waits for the sign-in's
    // server check. Once that passes, the sign-in logs in, and the caller receives the login's
    // token.
    answerAddress();
    await pass();
    expect([await token, state.getAvailableRegularAuth()?.accessToken.token]).toEqual([
      'anna-access-2',
      'anna-access-2',
    ]);
    expect(server.requests).toEqual(requests);
  });

  test("wait for the active profile's refresh, and are cancelled when another profile comes", async () => {
    const { server, signIn, requestToken } = await startService({ stored: [ANNA, BEN] });
    const answer = server.holdNext('refresh');
    await signIn(ANNA);
    const annasToken = requestToken(ANNA);
    answer();
    expect(await annasToken).toBe('anna-access-3');

    // Never answered, so the cancellation can come from the switch to ANNA alone.
    server.holdNext('refresh');
    await signIn(BEN);
    const bensToken = requestToken(BEN);
    await signIn(ANNA);
    expect(await bensToken).toMatchObject(CANCELED);
  });

  test('bring back no token of a profile that was logged out meanwhile', async () => {
    const { actions, server, requestToken, storedTokens } = await startService({ stored: [BEN] });
    const answer = server.holdNext('refresh');
    const token = requestToken(BEN);
    actions.logoutProfile.execute(keyOf(BEN));
    // The logout has closed the registration and cleared its token. A late answer that was still
    // committed would store a token for a profile that is logged out.
    answer();
    await pass();
    expect([await token, storedTokens()]).toMatchObject([CANCELED, []]);
  });
});
