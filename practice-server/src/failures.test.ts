/*
 * Orders failures from a running practice server over HTTP and checks which requests they hit. All
 * tests share one client and the tokens of two accounts, so every order must be lifted before the
 * next test.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest';

import { startTestClient } from './api/testClient';

let client: Awaited<ReturnType<typeof startTestClient>>;
let anna: string;
let ben: string;
beforeAll(async () => {
  client = await startTestClient();
  [anna, ben] = await Promise.all([client.signIn('anna'), client.signIn('ben')]);
});
// Without a path this lifts every order, even after a test that failed halfway.
afterEach(() => command('lift'));
afterAll(() => client.stop());

const command = (name: string, body = {}) =>
  fetch(`https://${client.serverUrl}/practice/${name}`, { method: 'POST', body: JSON.stringify(body) });
const ask = async (token: string, path = '/api/v1/profile') =>
  (await fetch(`https://${client.serverUrl}${path}`, { headers: { Authorization: `Bearer ${token}` } })).status;

// The statuses are Anna's, then Ben's. An account counts by login or number, and a path without a
// wildcard doesn't cover those below it.
test.each([
  [{ path: '/api/v1/profile' }, [503, 503]],
  [{ path: '/api/v1/:any' }, [503, 503]],
  [{ path: '/api/v1/profile', account: 'ben' }, [200, 503]],
  [{ path: '/api/v1/profile', account: '1001' }, [503, 200]],
  [{ path: '/api/v1/profile', method: 'POST' }, [200, 200]],
  [{ path: '/api/v1' }, [200, 200]],
])('%o fails until it is lifted', async (order, statuses) => {
  await command('fail', { ...order, status: 503 });
  expect([await ask(anna), await ask(ben)]).toEqual(statuses);
  await command('lift', { path: order.path });
  expect([await ask(anna), await ask(ben)]).toEqual([200, 200]);
});

test("a sign-in is the account's by its login", async () => {
  await command('fail', { path: '/api/v1/auth/jwt', account: 'ben', status: 500 });
  await client.signIn('anna');
  await expect(client.signIn('ben')).rejects.toBeDefined();
});

test('a request that has to wait is answered once that is lifted', async () => {
  const path = '/api/v1/profile';
  await command('fail', { path, account: 'anna', wait: true });
  const waiting = ask(anna);
  // Returns once Anna's request is held. Lifting earlier could find a count of 0. Ben's answer
  // then wins the race, because the order names only her.
  await command('caught', { path });
  expect(await Promise.race([waiting.then(() => 'anna'), ask(ben).then(() => 'ben')])).toBe('ben');
  expect(await (await command('lift', { path })).json()).toEqual({ count: 1 });
  expect(await waiting).toBe(200);
});
