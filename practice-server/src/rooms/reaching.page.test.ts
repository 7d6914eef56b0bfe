/*
 * Runs practice server and client together and checks who can be reached and when: waiting for a
 * PIN, calling an account without a client, a withdrawn call, a cut connection. Each test starts
 * its own server, signs accounts in over HTTP and, where a client is needed, registers one with
 * the credentials that the API returns. What clients hear, their session lists and refused server
 * commands then show the outcome.
 */
import type { RTCSession } from '@pelora/telvon';
import { afterEach, expect, onTestFinished, test } from 'vitest';

import { type OwnServer, startOwnServer } from '../ownServer';
import { createCamera, seeMotion, stopCameras } from './testing/media';
import { Visitor } from './testing/visitor';

afterEach(stopCameras);

async function signIn({ url, host }: OwnServer, username: string) {
  const body = JSON.stringify({ username, password: 'practice' });
  const { token } = (await (await fetch(`${url}/api/v1/auth/jwt`, { method: 'POST', body })).json()) as {
    token: string;
  };
  const headers = { Authorization: `Bearer ${token}` };
  const self = (await (await fetch(`${url}/api/v2/auth/self`, { headers })).json()) as Record<string, string>;
  // Kept apart from signing in, so that an account can use the API while no client of it is
  // registered.
  async function register() {
    const visitor = await Visitor.start({ host, number: self.identity!, secret: self.registrationPassword! });
    onTestFinished(() => visitor.ua.stop());
    return visitor;
  }
  return { headers, register };
}

test.each([
  { dialled: 'purgatory', entered: '3002' },
  { dialled: '20001', entered: '20001' },
])('even a moderator waits in $dialled, until the PIN leads into $entered', async ({ dialled, entered }) => {
  const server = await startOwnServer();
  const anna = await (await signIn(server, 'anna')).register();
  await anna.call(dialled, createCamera('red', 1500));
  await anna.hear(/enter-room: purgatory/i);
  // The first # empties what was dialled, so 1234 is judged alone. It opens nothing, and its own #
  // clears it before 4711 begins.
  await anna.dial('#1234#');
  await expect(server.command('end/3002')).rejects.toThrow('in no call');
  await anna.dial('4711#');
  // The token comes in the message that lets her in, once the PIN has matched.
  expect(await anna.hear(new RegExp(`enter-room: ${entered}`, 'i'))).toMatch(/x-bearer-token/i);
  await seeMotion(await anna.receive('room'));
  await anna.leave();
  await expect(server.command(`end/${entered}`)).rejects.toThrow('in no call');
});

test('nobody answers for an account whose client has gone without a word', async () => {
  const server = await startOwnServer();
  // Only anna registers. Ben signs in and sets a status, yet has no client that could ring.
  const anna = await (await signIn(server, 'anna')).register();
  const { headers } = await signIn(server, 'ben');
  const body = JSON.stringify({ status: 3 });
  expect((await fetch(`${server.url}/api/v2/status`, { method: 'POST', headers, body })).ok).toBe(true);
  await expect(anna.call('1002', createCamera('red', 1500))).rejects.toThrow('Unavailable');
});

test('a conference that ends just after it has called somebody rings no longer', async () => {
  const server = await startOwnServer();
  const { ua } = await (await signIn(server, 'ben')).register();
  const { headers } = await signIn(server, 'anna');
  const post = (path: string, body: object) =>
    fetch(`${server.url}/api/v1/${path}`, { method: 'POST', headers, body: JSON.stringify(body) });
  const sessions: RTCSession[] = [];
  ua.on('newRTCSession', ({ session }) => sessions.push(session));
  const listRinging = () => sessions.filter((each) => !each.isEnded()).map((each) => each.remote_identity?.uri.user);

  await post('call', { conference: '3001', participants: ['1002'] });
  await post('stop_conference', { conference: '3001' });
  // The second call serves as a marker: once 3002 rings, a ringing left over from 3001 would stand
  // beside it in the list.
  await post('call', { conference: '3002', participants: ['1002'] });
  await expect.poll(listRinging).toContain('3002');
  expect(listRinging()).toEqual(['3002']);
});

test('who is cut off for a time loses each new socket, and gets through afterwards', async () => {
  const server = await startOwnServer();
  const { ua } = await (await signIn(server, 'anna')).register();
  const events: string[] = [];
  for (const name of ['connected', 'disconnected', 'registered'] as const) ua.on(name, () => events.push(name));
  await server.command('cut/1001', { seconds: 600 });
  // No 'registered' may come between the two losses. Only the first three events count, since the
  // client may go on trying.
  await expect.poll(() => events.slice(0, 3)).toEqual(['disconnected', 'connected', 'disconnected']);
  // The 600 seconds would outlast the test, so zero has to end the cut early.
  await server.command('cut/1001', { seconds: 0 });
  await expect.poll(() => events.at(-1)).toBe('registered');
});
