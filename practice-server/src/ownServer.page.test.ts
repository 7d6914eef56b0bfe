/*
 * Checks from within a page, with plain fetch calls, how far the state of a server reaches: one
 * sign-in is tried against a second server, after a restart and after the close.
 */
import { expect, test } from 'vitest';

import { type OwnServer, startOwnServer } from './ownServer';

test('servers of their own know nothing of each other, forget at a restart, and are gone once closed', async () => {
  const [one, other] = await Promise.all([startOwnServer(), startOwnServer()]);
  const body = JSON.stringify({ username: 'anna', password: 'practice' });
  const signedIn = await fetch(`${one.url}/api/v1/auth/jwt`, { method: 'POST', body });
  const headers = { Authorization: `Bearer ${((await signedIn.json()) as { token: string }).token}` };
  const ask = async ({ url }: OwnServer) => (await fetch(`${url}/api/v1/profile`, { headers })).status;
  expect([await ask(one), await ask(other)]).toEqual([200, 401]);
  await expect(one.command('end/1001')).rejects.toThrow('1001 is in no call');

  await one.restart();
  // The headers still carry the token from before the restart.
  expect(await ask(one)).toBe(401);
  await one.close();
  // This is Chromium's wording for a refused connection; other browsers word it differently.
  await expect(ask(one)).rejects.toThrow('Failed to fetch');
});
