/*
 * Checks which commands role changes lead to, and when, with a real state machine and RoleManager
 * around SpectatorRoles. Fakes for the receive session and the bitrates write each command into
 * done, whose order the tests compare; splice(0) reads the list and empties it for the next step.
 * Timers are faked, so the exit delay of 300 ms passes by hand.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { CALL_EVENT_NAMES, type CallEvents } from '../bus/callEvents';
import { EventSet } from '../bus/eventSet';
import { CallStateMachine } from './callStateMachine';
import { RoleManager } from './roleManager';
import { SpectatorRoles } from './spectatorRoles';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** Roles of a call in a room, with a record of what they ask for. */
function createRoles() {
  const stateMachine = new CallStateMachine(new EventSet<CallEvents>(CALL_EVENT_NAMES));
  stateMachine.send({ type: 'CALL.CONNECTING', number: '700', answer: false });
  const enterRoom = () => stateMachine.send({ type: 'CALL.ENTER_ROOM', room: '7', participantName: 'ann', token: 'T' });
  const done: string[] = [];
  const recvSessions = {
    session: undefined as never,
    async start({ audioChannel }: { audioChannel: string }) {
      done.push(`receive ${audioChannel}`);
      recvSessions.session = {} as never;
      return { callResult: true };
    },
    stop() {
      done.push('stop');
      recvSessions.session = undefined as never;
    },
  };
  const spectatorRoles = new SpectatorRoles({
    stateMachine,
    recvSessions,
    mcuSession: {
      setMinBitrateForSenders: () => done.push('send less'),
      restoreBitrateForSenders: () => done.push('send as before'),
    },
    announceStreams: () => done.push('announce'),
  });
  const roles = new RoleManager((change) => spectatorRoles.handleRoleChange(change));
  return { done, enterRoom, roles, spectatorRoles, stateMachine };
}

test('a spectator who comes back at once goes on as before', () => {
  const { done, enterRoom, roles, spectatorRoles } = createRoles();
  enterRoom();
  roles.setCallRoleSpectator({ audioId: '1' });
  expect(done.splice(0)).toEqual(['receive 1', 'send less']);
  roles.setCallRoleParticipant();
  vi.advanceTimersByTime(299);
  expect(spectatorRoles.isSpectatorExitPending).toBe(true);
  // The same audioId comes back after 299 ms, so the exit is dropped and nothing is stopped,
  // started or sent differently.
  roles.setCallRoleSpectator({ audioId: '1' });
  vi.runAllTimers();
  expect(done).toEqual([]);

  roles.setCallRoleParticipant();
  // Another audioId needs a new start, but the change is from spectator to spectator, so there is
  // no stop and no bitrate command.
  roles.setCallRoleSpectator({ audioId: '2' });
  expect(done.splice(0)).toEqual(['receive 2']);

  roles.setCallRoleSpectatorSynthetic();
  vi.advanceTimersByTime(200);
  // After 200 ms of waiting the goal changes and the 300 ms begin anew, so the stop comes after
  // 500 in all.
  roles.setCallRoleParticipant();
  vi.advanceTimersByTime(299);
  expect(done).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(done).toEqual(['stop', 'announce', 'send as before']);
});

test('without a receive session there is nothing to wait for', () => {
  const { done, enterRoom, roles, stateMachine } = createRoles();
  roles.setCallRoleSpectatorSynthetic();
  roles.setCallRoleSpectator({ audioId: '1' });
  // The start was only waiting for the room, so the exit is applied at once and entering the room
  // receives nothing.
  roles.setCallRoleParticipant();
  enterRoom();
  expect(done).toEqual(['send less', 'stop', 'announce', 'send as before']);

  stateMachine.reset();
  roles.setCallRoleSpectator({ audioId: '1' });
  expect(done.splice(0)).toHaveLength(5);
  stateMachine.send({ type: 'CALL.CONNECTING', number: '700', answer: false });
  // The reset drops the waiting start, so the room of the next call doesn't set it off.
  stateMachine.reset();
  stateMachine.send({ type: 'CALL.CONNECTING', number: '700', answer: false });
  enterRoom();
  expect(done).toEqual([]);
});
