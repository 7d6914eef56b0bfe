/*
 * Runs the oauth strategy against a fake server, where a new token comes from a stored refresh
 * token or from outside and there is no password to fall back on. The tests set failures or hold
 * answers back, let seconds pass, and compare the machine's state with the requests the server
 * saw. Tokens are numbered in the order of issue, stored ones first, so a name like
 * 'anna-access-2' tells which issue won.
 */
import { deferred } from '@pelora/utils';
import { expect, test, vi } from 'vitest';

import { CertificateTrustError } from '../certificates/CertificateTrustError';
import { LOST, REFUSED, type FakeServer } from '../testing/FakeServer';
import { CANCELED } from '../testing/run';
import { ANNA, BEN, keyOf, pass, SERVER, startService } from '../testing/startService';

/**
 * Both address fields have to match the profile's server, as the table of refused tokens shows by
 * changing them.
 */
const issue = (server: FakeServer, login: string) => ({ ...server.issue(login), origin: SERVER, serverUrl: SERVER });

async function startWithQuestions(stored = [ANNA]) {
  const questions: (ReturnType<typeof deferred<void>> & { abort: () => void })[] = [];
  const confirmProfileCertificate = () => {
    // The abort is a mere spy and leaves the promise open, so a test can still answer a question
    // that was taken back.
    const question = { ...deferred(), abort: vi.fn() };
    questions.push(question);
    return question;
  };
  const certificateTrustApi = { confirmProfileCertificate, waitUntilReady: async () => {} };
  return { questions, ...(await startService({ strategy: 'oauth', stored, certificateTrustApi })) };
}

test('a profile without a token waits for tokens from outside, which end a wait for the server too', async () => {
  const { state, actions, server, signIn, sentToken } = await startService({ strategy: 'oauth', stored: [BEN] });
  await signIn(ANNA);
  expect([state.hasUnauthorized(), server.requests]).toEqual([true, []]);

  server.failures.address = LOST;
  await signIn(BEN);
  actions.completeExternalOAuthAuthorization.execute({ ...keyOf(ANNA), tokens: issue(server, 'anna') });
  // Four polling intervals fit in here. The count stays at the two requests of BEN's sign-in, the
  // first check and the poll that follows at once, so that wait is over.
  await pass(120);
  expect([state.hasAuthorized(), sentToken(), server.count('address')]).toEqual([true, 'anna-access-2', 2]);
});

// The origin is compared to the letter: a trailing slash is enough for a refusal.
test.each([
  ['of another server', { serverUrl: 'other', origin: 'other' }],
  ['whose origin differs', { origin: `${SERVER}/` }],
  ['without an end', { accessToken: { token: 'x', expiresIn: 0 } }],
  ['with a blank refresh token', { refreshToken: ' ' }],
])('tokens %s are refused', async (_, fault) => {
  const { actions, server } = await startService({ strategy: 'oauth' });
  const tokens = issue(server, 'anna');
  const isTaken = (change: object) =>
    actions.saveExternalOAuthTokens.canExecute({ ...keyOf(ANNA), tokens: { ...tokens, ...change } });
  // The unchanged tokens are the control. Without them, an action that refused everything would
  // pass too.
  expect([isTaken({}), isTaken(fault)]).toEqual([true, false]);
});

test('saved tokens win over a running refresh, and change the active profile for none', async () => {
  const started = await startService({ strategy: 'oauth', stored: [ANNA, BEN] });
  const { state, actions, server } = started;
  const answerAnna = server.holdNext('oauthRefresh');
  await started.signIn(ANNA);
  const answerBen = server.holdNext('oauthRefresh');
  const bensToken = started.requestToken(BEN);
  await pass();

  // This ends BEN's refresh alone: the caller is cancelled while the machine goes on refreshing
  // ANNA.
  actions.saveExternalOAuthTokens.execute({ ...keyOf(BEN), tokens: issue(server, 'ben') });
  expect([await bensToken, state.hasRefreshing()]).toMatchObject([CANCELED, true]);
  actions.saveExternalOAuthTokens.execute({ ...keyOf(ANNA), tokens: issue(server, 'anna') });
  // Both answers come after the saves. The stored tokens took numbers 1 and 2 and the saved ones 3
  // and 4, so those numbers at the end show that no late answer overwrote them.
  answerAnna();
  answerBen();
  await pass();
  expect([state.hasAuthorized(), started.sentToken()]).toEqual([true, 'anna-access-4']);
  expect(started.storedTokens()).toEqual(['anna-refresh-4', 'ben-refresh-3']);
});

test('a refused token is the end, and a deleted profile has its token revoked', async () => {
  const { state, server, signIn, profilesRegistry } = await startService({ strategy: 'oauth', stored: [ANNA, BEN] });
  server.failures.oauthRefresh = REFUSED;
  await signIn(ANNA);
  expect([state.hasTokenRefreshFailed(), state.hasCanRetryAuthorization()]).toEqual([true, false]);
  // Both profiles go, but one revocation follows: ANNA's token was emptied by the refused refresh,
  // which leaves 'ben-refresh-2'.
  profilesRegistry.updateProfiles([]);
  await pass();
  expect([server.requests, server.owners.has('ben-refresh-2')]).toEqual([['address', 'oauthRefresh', 'revoke'], false]);
});

test('a declined certificate keeps the token from the server, and is asked about again only at a retry', async () => {
  const { state, server, signIn, questions } = await startWithQuestions();
  await signIn(ANNA);
  questions[0]?.reject(new CertificateTrustError('CERTIFICATE_TRUST_DECLINED'));
  // Polling would have asked again by now, but declining stops the operation. Even the address
  // stays unasked, because the certificate is confirmed before it.
  await pass(120);
  expect([state.hasCertificateCheckFailed(), state.hasCanRetryAuthorization()]).toEqual([true, true]);
  expect([questions.length, server.requests]).toEqual([1, []]);

  await signIn(ANNA);
  questions[1]?.resolve();
  await pass();
  expect(state.hasAuthorized()).toBe(true);
});

test('a certificate that cannot be probed counts as a server that is away; a stop takes the question back', async () => {
  const { state, actions, server, signIn, questions } = await startWithQuestions();
  await signIn(ANNA);
  // The first rejection starts the polling, which asks again at once. After the second it pauses,
  // so the third question comes 30 s later.
  for (const index of [0, 1]) {
    questions[index]?.reject(new CertificateTrustError('CERTIFICATE_REJECTED'));
    await pass();
  }
  expect([state.hasWaitingServer(), questions.length]).toEqual([true, 2]);
  await pass(30);
  actions.stopAuthorization.execute();
  expect(questions[2]?.abort).toHaveBeenCalled();
  // A yes that comes after the stop finds the operation no longer current and must not lead to a
  // request.
  questions[2]?.resolve();
  await pass();
  expect(server.requests).toEqual([]);
});

test('callers share one question, which stays while one of them does', async () => {
  const { requestToken, questions } = await startWithQuestions();
  const leaving = new AbortController();
  const outcomes = [requestToken(ANNA, leaving.signal), requestToken(ANNA)];
  leaving.abort();
  // Nothing is awaited since the calls, so they must have asked, and shared, the question
  // synchronously.
  expect(questions).toHaveLength(1);
  expect(questions[0]?.abort).not.toHaveBeenCalled();
  questions[0]?.resolve();
  expect(await Promise.all(outcomes)).toMatchObject([CANCELED, 'anna-access-2']);
});
