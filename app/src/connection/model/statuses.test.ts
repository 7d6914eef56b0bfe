/*
 * Drives a connector against a simulated server and checks what the connection state tells its
 * readers. Most tests build a rig, cause events such as a lost socket or a second caller, let time
 * pass with `pass`, and compare the recorded answers with an exact list, so a missing or an extra
 * change fails.
 */
import { autorun } from 'mobx';
import { expect, test } from 'vitest';

import type { SessionSnapshot } from '@pelora/voxlane';

import { createRig, pass } from '../testing/createRig';
import { ConnectionStateModel } from './ConnectionStateModel';

const account = { isRegisteredUser: true, user: '1001', password: 'secret' };

test('the state follows the connector through a call, and never holds the password', async () => {
  const { state, commands, connect, lastCall, enterRoom } = createRig({ parameters: account });
  const words = [
    'hasConnected',
    'hasCallInProgress',
    'hasCallActive',
    'hasPurgatoryRoom',
    'hasFurtherConnected',
  ] as const;
  // Names the questions answered with yes, in the order of `words` and not of the events, so the
  // expected lists keep that order too.
  const holding = () => words.filter((word) => state[word]());
  expect([holding(), state.hasDisconnected(), state.hasAudioPlusVideoCallType()]).toEqual([[], true, true]);

  await connect();
  expect(holding()).toEqual(['hasConnected', 'hasFurtherConnected']);
  expect([state.getUser(), state.getAuthorId(), state.getName()]).toEqual(['1001', '1001', 'Ann']);
  expect(JSON.stringify(state.getConnectionSnapshot())).not.toContain('secret');

  commands.callToServer.execute({ conference: '700' });
  await pass();
  lastCall().confirm();
  enterRoom('purgatory', {});
  // The waiting room counts as a call in progress but not as an active one. `hasConnected` is gone
  // because it means ready without a call.
  expect(holding()).toEqual(['hasCallInProgress', 'hasPurgatoryRoom', 'hasFurtherConnected']);
  // The room is `purgatory` by now, so the answer falls back to the number called, 700. Once room
  // 701 is entered, the room itself is returned.
  expect(state.getRoomOrTargetRoom()).toBe('700');

  enterRoom('701');
  expect(holding()).toEqual(['hasCallInProgress', 'hasCallActive', 'hasFurtherConnected']);
  expect([state.getRoomOrTargetRoom(), state.getConferenceToken(), state.getAuthorId()]).toEqual(['701', 'T', 'ann']);

  await pass();
  lastCall().fail('RTP Timeout', 'local');
  // The broken call is being placed again, so neither a call nor plain readiness is reported,
  // while `hasFurtherConnected` holds through the break.
  expect(holding()).toEqual(['hasFurtherConnected']);
});

test.each<[string, (server: ReturnType<typeof createRig>['server']) => void]>([
  ['takes no socket', (server) => (server.welcome = 'refuse')],
  ['refuses the registration', ({ answers }) => (answers.REGISTER = '503 Service Unavailable')],
])('a server counts as reached through a short drop, but not at each try while it %s', async (_, disturb) => {
  const { state, connect, server } = createRig({ parameters: account });
  const reached: unknown[] = [];
  const stop = autorun(() => reached.push(state.getReachedServerUrl()));
  await connect();
  server.openSockets[0]!.lose();
  await pass(10_000);
  // The first `undefined` comes from the autorun's initial run. The lost socket has been replaced
  // by now, yet no further entry was made.
  expect([server.openSockets.length, reached]).toEqual([1, [undefined, 'server.test']]);

  // Has to come before the loss, so that the attempts to reconnect already meet the disturbed
  // server.
  disturb(server);
  server.openSockets[0]!.lose();
  await pass(120_000);
  // Two minutes of failed attempts add a single `undefined`. `splice(0)` also empties the list, so
  // the last check sees only what recovery adds.
  expect(reached.splice(0)).toEqual([undefined, 'server.test', undefined]);
  server.welcome = 'accept';
  delete server.answers.REGISTER;
  await pass(60_000);
  expect(reached).toEqual(['server.test']);
  stop();
});

test('a second caller takes the place of the one who rings', async () => {
  const { state, connect, ring } = createRig();
  await connect();
  const shown: unknown[] = [];
  const stop = autorun(() => shown.push(state.hasIncomingAvailable() && state.getIncomingDisplayName()));
  ring('701', 'Front_Desk_2');
  ring('702', 'Bo');
  stop();
  // No `false` stands between the two names: the second caller replaces the first in one step.
  expect(shown).toEqual([false, 'Front Desk 2', 'Bo']);
  expect(state.getIncomingNumber()).toBe('702');
});

test('a snapshot that does not fit changes no status, and nothing that a snapshot leads to is frozen', () => {
  const snapshot = createRig().connector.sessionManager.getSnapshot();
  const { statusesRoot } = ConnectionStateModel.create();
  const socket = {};
  const next = {
    ...snapshot,
    connection: { ...snapshot.connection, value: 'connection:connecting' },
    autoConnector: { value: 'errorTerminal', context: { afterDisconnect: 'idle', lastError: { socket } } },
  } satisfies SessionSnapshot;

  // Differs from `next` in the call alone. The connection part would fit, so a connection still
  // idle afterwards shows that the check precedes every change.
  const broken = { ...next, call: { ...next.call, value: 'call:unknown' as never } };
  expect(() => statusesRoot.syncFromSessionSnapshot(broken)).toThrow('call:unknown');
  expect(statusesRoot.connection.isIdle()).toBe(true);

  statusesRoot.syncFromSessionSnapshot(next);
  expect([statusesRoot.connection.isConnecting(), Object.isFrozen(socket)]).toEqual([true, false]);
});

test('subscribers hear of rooms and of the call type, until the store ends', async () => {
  const { commands, call, enterRoom, receiveInfo, destroy } = createRig();
  const heard: string[] = [];
  const note = (what: string) => (value?: string) => heard.push(value ? `${what} ${value}` : what);
  commands.subscribeChangeRoom.subscribe({ onChangeRoom: note('room'), onLeaveRoom: note('no room') });
  commands.subscribeChangeConferenceRoom.subscribe({
    onChangeRoom: note('conference'),
    onLeaveConference: note('left'),
  });
  commands.subscribeUseLicense.subscribe({
    onChangeLicense: (types) => heard.push(`audio only ${types.isAudioOnlyType}`),
  });
  // Only the room subscription reports the present state at once; the other two wait for a change.
  expect(heard.splice(0)).toEqual(['no room']);

  const session = await call('700', {});
  // The call has a room but isn't in it yet, which counts for the room subscription and not for
  // the conference one. Entering 700 then adds no second `room 700`, since that value stays the
  // same.
  expect(heard.splice(0)).toEqual(['room 700']);
  enterRoom('700');
  receiveInfo('uselic', { 'x-webrtc-use-license': 'AUDIO' });
  expect(heard.splice(0)).toEqual(['conference 700', 'audio only true']);
  enterRoom('701');
  expect(heard.splice(0).toSorted()).toEqual(['conference 701', 'room 701']);
  session.endRemotely();
  expect(heard.splice(0).toSorted()).toEqual(['left', 'no room']);

  destroy();
  // Before the end of the store this would have reported `no room` at once.
  commands.subscribeChangeRoom.subscribe({ onChangeRoom: note('room'), onLeaveRoom: note('no room') });
  expect(heard).toEqual([]);
  expect(() => commands.hangUp.execute()).toThrow('Store is destroyed');
});
