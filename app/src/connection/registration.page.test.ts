/*
 * Drives the real page against a practice server and checks when the client registers, with which
 * account and name, and what the user sees when that fails. Most tests start a quiet page, change
 * a setting or give the server a command, then wait on the connection state, the avatar's dot or
 * the list of errors. Each change needs such a wait before the next one, as registration goes on
 * in the background. Watched sockets show how many connections were really tried, which the state
 * alone can't tell.
 */
import { when } from 'mobx';
import { expect, test } from 'vitest';

import { routes } from '../navigation';
import {
  actAs,
  IN_WORKSPACE,
  practiceProfile,
  startQuietPage,
  storeProfiles,
  waitUntilRegistered,
  watchSip,
} from '../testing';
import { listedErrors, shownErrors } from './testing/pageTools';

/** The dot of the avatar has neither a role nor a name. */
const dot = () => /status--status-(\w+)/.exec(document.querySelector('.user-avatar .status')?.className ?? '')?.[1];

test('a profile registers by itself, anew with another name or account, and not at all without one', async () => {
  const sip = watchSip();
  const page = await startQuietPage({
    stored: (server) => ({
      ...IN_WORKSPACE,
      ...storeProfiles('Anna', ...([undefined, 'anna', 'ben'] as const).map((login) => practiceProfile(server, login))),
    }),
  });
  const { connectionSettingsStore: settings, userConnectionStateStore, hasReadyAuth } = page.root;
  const { state } = userConnectionStateStore;
  const registeredAs = async (user: string, name: string) => {
    // All three conditions belong in one wait: right after a change the state may still be
    // connected under the former name or account.
    await when(() => state.hasConnected() && state.getUser() === user && state.getDisplayName() === name);
    // The old socket may close a little after the new registration, hence the poll for exactly one
    // open socket.
    await expect.poll(sip.countOpenSockets).toBe(1);
  };
  await when(hasReadyAuth);
  // Looked at only once authentication is ready; before that, an empty list would prove nothing.
  expect(sip.sockets).toEqual([]);

  settings.setCurrentConnectionProfile({ uuid: 'anna' });
  await registeredAs('1001', 'Anna');
  await expect.poll(dot).toBe('active');
  settings.setDisplayName('Berg');
  await registeredAs('1001', 'Berg');
  settings.setCurrentConnectionProfile({ uuid: 'ben' });
  await registeredAs('1002', 'Berg');
  // One socket for each registration: 1001 as Anna, 1001 as Berg, 1002 as Berg. A needless
  // reconnect would make it four.
  expect(sip.sockets).toHaveLength(3);

  settings.setCurrentConnectionProfile({ uuid: 'guest' });
  await expect.poll(sip.countOpenSockets).toBe(0);
  await when(state.hasDisconnected);
  // The count stays at 3, so the last change of profile closed a socket without trying another,
  // and it left no error in the list.
  expect([sip.sockets.length, listedErrors(page)]).toEqual([3, []]);
});

test('the dot tells of a server that is gone; back again, the client registers and its errors go', async () => {
  const page = await startQuietPage({ signedInAs: 'anna' });
  const { root, server } = page;
  await waitUntilRegistered(root);
  await server.command('cut/1001', { seconds: 600 });
  await expect.poll(dot).toBe('inactive');
  // Shown by hand, so that there is surely an error which the next registration has to clear.
  await root.notificator.connection.errors.failedToRegisterOnTheServer.show();

  await server.command('cut/1001', { seconds: 0 });
  await waitUntilRegistered(root);
  await expect.poll(dot).toBe('active');
  await expect.poll(() => shownErrors(page)).toEqual([]);

  await server.restart();
  // The loss has to be seen first, or the next wait could pass on the registration from before the
  // restart.
  await when(() => !root.userConnectionStateStore.state.hasConnected());
  await waitUntilRegistered(root);
});

test('where telephony alone is away, the tries to connect make nobody available', async () => {
  const sip = watchSip();
  const { root, server } = await startQuietPage({
    stored: (own) => ({
      ...IN_WORKSPACE,
      ...storeProfiles('Anna', practiceProfile(own), practiceProfile(own, 'anna')),
    }),
  });
  await server.command('cut/1001', { seconds: 600 });
  // A tripwire more than a failure: lifting it below gives the number of requests that ran into
  // it.
  await server.command('fail', { path: '/api/v2/status', status: 500 });
  root.connectionSettingsStore.setCurrentConnectionProfile({ uuid: 'anna' });
  // At least three sockets, so the check below covers repeated tries and not just the first.
  await expect.poll(() => sip.sockets.length).toBeGreaterThan(2);
  expect(await server.command('lift')).toEqual({ count: 0 });
});

test('a deleted account is told, its password is forgotten, and the list of profiles opens', async () => {
  const page = await startQuietPage({ signedInAs: 'anna' });
  const { root, server } = page;
  await waitUntilRegistered(root);
  const login = { path: '/auth/ws' };
  await server.command('fail', { ...login, status: 404 });
  await server.command('notify/1001', { cmd: 'accountDeleted' });
  await server.command('caught', login);
  await server.command('lift', login);
  const { ask } = await actAs(server, 'anna');
  const { secret, apiKey } = await ask<{ secret: string; apiKey: { id: string } }>('POST', 'v2/apiKeys');
  // The notice and the 404 alone have not cost the password. Without this check, the empty
  // password below could stem from them instead of the real removal.
  expect(root.connectionSettingsStore.enteredPassword).toBe('practice');

  await root.serverApiInstance.requestRemoveAccounts({
    serverUrl: server.host,
    apiKey: `${apiKey.id}.${secret}`,
    data: { numbers: ['1001'] },
  });
  await when(root.userConnectionStateStore.state.hasDisconnected);
  expect(shownErrors(page)).toEqual(['accountDeletedFromServer']);
  expect(page.shell.sent('sendSystemNotify').map(([{ id }]) => id)).toEqual(['accountDeletedFromServer']);
  expect(root.connectionSettingsStore.enteredPassword).toBe('');
  expect(root.navigationStore.activeRoute?.id).toBe(routes.SETTINGS_CONNECTION_PROFILES_ROUTE.id);
});
