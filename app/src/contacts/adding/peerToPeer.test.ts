/*
 * Tests the step from a call between two parties to a temporary conference, with mocked ports. The
 * setup starts the flow at once and hands back the means to steer it, by letting the call be
 * answered or emptying the room, and the spies that show what it did.
 */
import { createErrorByStatus } from '@pelora/fetch-json';
import { deferred } from '@pelora/utils';
import { observable, runInAction } from 'mobx';
import { expect, test, vi } from 'vitest';

import { createTemporaryConferenceFromPeerToPeer, type PeerToPeerPorts } from './peerToPeer';

const CALLED = { conference: '8001', serverUrl: 's' };

/** Anna talks to Ben, and adds a third. */
function addThird(move = vi.fn(async () => {})) {
  // Observable, because the flow watches the room with MobX: a change to a plain variable would go
  // unnoticed and nothing would be aborted.
  const room = observable.box<string | undefined>('p2p1001to1002');
  const ringing = deferred<typeof CALLED>();
  const removeConference = vi.fn();
  const tell = vi.fn();
  // Both messages share one spy, so a test can count what the user is told, whichever text it is.
  const errors = { notExistsParticipants: { show: tell }, participantsSomethingWentWrong: { show: tell } };
  let signal: AbortSignal | undefined;
  const ports = {
    connection: {
      getUser: () => '1001',
      getDisplayName: () => 'Anna',
      getSipServerIp: () => '192.0.2.1',
      getNumber: () => '1002',
      getRoom: () => room.get(),
    },
    contactsStore: { getContactByNumber() {} },
    notificator: { participants: { errors } },
    serverApi: { participantsAPI: { requestMoveParticipantsToConference: move } },
    describeTemporaryConference: () => 'Anna, Ben',
    createTemporaryConferenceAndCallParticipants: (_: unknown, given: AbortSignal) => {
      signal = given;
      return ringing.promise.then((called) => {
        // After an abort this throws the signal's reason, which is the flow's own cancel error, so
        // the flow takes it for a cancellation.
        given.throwIfAborted();
        return called;
      });
    },
    addConferenceModeratePermissions() {},
    resetGroupCallNumbers() {},
    removeConference,
  } as unknown as PeerToPeerPorts;
  // Runs synchronously as far as the creating call, so the signal is already there when the setup
  // returns.
  const end = createTemporaryConferenceFromPeerToPeer(ports, { participantsNumbers: ['1003'] });
  return {
    end,
    move,
    tell,
    removeConference,
    answer: () => ringing.resolve(CALLED),
    hangUp: () => runInAction(() => room.set(undefined)),
    hasAborted: () => signal?.aborted,
  };
}

test('a third is no longer called once one of the two has hung up', async () => {
  const { end, move, tell, answer, hangUp, hasAborted } = addThird();
  expect(hasAborted()).toBe(false);
  // The abort follows synchronously when the action ends, so the next line can check it without
  // waiting.
  hangUp();
  expect(hasAborted()).toBe(true);
  answer();
  await end;
  expect([move.mock.calls, tell.mock.calls]).toEqual([[], []]);
});

// A 404 counts as a refusal, and the conference is removed. After 408 or 504 the move may have
// taken place, so the conference stays. The user is told once in each case.
test.each([
  [404, [[CALLED]]],
  [408, []],
  [504, []],
])('a move that fails with %i removes the conference: %j', async (status, removed) => {
  const { end, tell, answer, removeConference } = addThird(
    vi.fn(() => Promise.reject(createErrorByStatus(status, { status }))),
  );
  answer();
  await end;
  expect(removeConference.mock.calls).toEqual(removed);
  expect(tell).toHaveBeenCalledOnce();
});
