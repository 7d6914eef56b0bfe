/*
 * Runs the real store, actions and starters against a fake server, on Vitest's fake clock. `setUp`
 * starts a moderator's list and a plain one for the same observable call, each with a store and
 * actions of its own. A test then changes the server object or the call, lets time pass with
 * `pass`, and reads the stores, the recorded polls or the calls of `showFailure`. Since the fake
 * server reads its state anew for each request, a change takes effect from the next one.
 */
import { createAbortableRequest } from '@pelora/async';
import { createNotSupportedError } from '@pelora/fetch-json';
import { observable, runInAction } from 'mobx';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import { createParticipantsStore } from '../list/createParticipantsStore';
import { numbersOf } from '../moderation/ModerationParticipantsList';
import { person } from '../testRecords';
import { createParticipantsActions } from './createParticipantsActions';
import type { ParticipantsNotificator } from './errors';
import type { ParticipantsServerApi } from './ParticipantsWorker';
import { defineStartConferenceParticipants, defineStartParticipants } from './starters';

// Vitest runs the returned function after each test, which brings the real clock back.
beforeEach(() => {
  vi.useFakeTimers();
  return () => vi.useRealTimers();
});

/**
 * Even with 0 ms this lets settled promises and timers that are due run, so a test can wait for an
 * immediate answer.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms);
const refusal = () => createNotSupportedError({ url: 'server', status: 500 });

/** Anna's call, with both of its lists, at a server whose state the test holds. */
function setUp() {
  const server = {
    people: [person('anna'), person('ben'), person('clara')],
    moderators: ['anna', 'absent'],
    isDown: false,
    polls: [] as string[],
    /** How long the list is on its way. */
    delay: 0,
  };
  const answer = <Result>(read: () => Result | Promise<Result>) =>
    createAbortableRequest(async () => {
      if (server.isDown) throw refusal();
      return read();
    });
  type Rights = { participant: string; moderators: string[] };
  const serverApi = {
    requestConference: () => answer(() => ({ settings: { moderators: server.moderators } })),
    participantsAPI: {
      requestParticipants({ conference, filter = 'online' }: { conference: string; filter?: string }) {
        server.polls.push(`${conference} ${filter}`);
        // The list and the delay are taken when the request is made, not when it is answered. A
        // slow answer therefore carries the list as it was at its departure.
        const { people: participants, delay } = server;
        const total = participants.length;
        return answer(async () => {
          if (delay > 0) await new Promise((resolve) => setTimeout(resolve, delay));
          return { participants, total, totalOnline: total, maxParticipants: 10 };
        });
      },
      // Like a server that stores whole lists, it overwrites the moderators with what was sent
      // plus one. Two calls that both began from ['anna', 'absent'] would lose one of the new
      // names.
      async requestEnableModerationRights({ participant, moderators }: Rights) {
        await new Promise((resolve) => setTimeout(resolve, 100));
        server.moderators = [...moderators, participant];
      },
      requestDisableMics: async () => {},
      // Returns all numbers but the first: ['a', 'b', 'c'] gives ['b', 'c'] as the accepted ones.
      requestAcceptWordRequestMultiple: async ({ numbers }: { numbers: string[] }) => numbers.slice(1),
      requestUpdateSpectatorList: () => Promise.reject(refusal()),
      requestMoveToWebcast: () => Promise.reject(refusal()),
    },
  } as unknown as ParticipantsServerApi;
  const showFailure = vi.fn();
  const errors = { hideAll: vi.fn(), participantsSomethingWentWrong: { show: showFailure } };
  const notificator = {
    participants: { errors, notifications: { hideAll: vi.fn() } },
  } as unknown as ParticipantsNotificator;

  // Observable, because the starters react to changes of these fields.
  const call = observable({ room: '1', isActive: true, isPeerToPeer: false, isModerator: true });
  const state = {
    getRoom: () => call.room,
    hasCallActive: () => call.isActive,
    hasPeerToPeerCall: () => call.isPeerToPeer,
    hasModerator: () => call.isModerator,
  };
  const start = (define: typeof defineStartParticipants, profileStore?: { state: typeof state }) => {
    // A store and actions for each starter, so that the lists under test share neither records nor
    // a worker.
    const store = createParticipantsStore();
    const actions = createParticipantsActions({ serverApi, notificator });
    const { getParticipantsFromWorker } = actions;
    const inputs = { profileStore, connectionStateStore: { state }, participantsStore: store };
    const starter = define({ ...inputs, notificator, getParticipantsFromWorker });
    starter.start();
    onTestFinished(starter.stop);
    return { store, actions };
  };
  const change = (changes: Partial<typeof call>) => {
    // One action for all the fields, so that reactions see a change of several fields as one step.
    runInAction(() => Object.assign(call, changes));
    return pass();
  };
  const plain = start(defineStartConferenceParticipants, { state }).store;
  // Without a `profileStore` the user counts as no moderator, although `call.isModerator` is true.
  const startAsGuest = () => start(defineStartConferenceParticipants).store;
  return { server, showFailure, change, plain, startAsGuest, ...start(defineStartParticipants, { state }) };
}

test('polling follows room, rights and kind of call, outlasts a silent server, and ends with the call', async () => {
  const { server, store, plain, change } = setUp();
  await pass();
  expect([store.isActive, store.allCount, plain.isNotAvailable]).toEqual([true, 3, true]);

  // An outage must neither empty the list nor end the polling: the three records stay, and the
  // change to one person arrives after the server is back.
  server.isDown = true;
  await pass(8000);
  expect([store.isActive, store.allCount]).toEqual([true, 3]);
  Object.assign(server, { isDown: false, people: [person('anna')] });
  await pass(4000);
  expect(store.allCount).toBe(1);

  server.polls = [];
  await change({ room: '2' });
  await change({ isModerator: false });
  expect([store.allCount, plain.allCount]).toEqual([0, 1]);
  await change({ isActive: false });
  // Active again, but as a peer-to-peer call, which neither starter polls, even over the next 20
  // seconds.
  await change({ isActive: true, isPeerToPeer: true });
  await pass(20_000);
  expect([plain.isNotAvailable, plain.allCount]).toEqual([true, 0]);
  // One poll for each role in room 2: first as its moderator, then without the rights. The filter
  // shows which of the two lists asked.
  expect(server.polls).toEqual(['2 withAnonymousEnabled', '2 online']);
});

test("a guest sees who is in a room, also when the user's own account moderates another of that number", async () => {
  const { server, startAsGuest } = setUp();
  await pass();
  server.polls = [];
  const store = startAsGuest();
  await pass();
  expect([store.allCount, server.polls]).toEqual([3, ['1 online']]);
});

test('rights are changed one after the other, and never from a list that could not be read', async () => {
  const { server, store, actions, showFailure } = setUp();
  await pass();
  void actions.enableModerationRights('ben');
  void actions.enableModerationRights('clara');
  // Two changes of 100 ms each fit exactly when the second waits for the first. 'absent' has no
  // record among the people, yet must survive both changes.
  await pass(200);
  expect(server.moderators).toEqual(['anna', 'absent', 'ben', 'clara']);
  expect(numbersOf(store.moderators)).toEqual(['ben', 'clara']);

  // The fake's call that grants rights doesn't look at `isDown`; only reading the current
  // moderators fails. A length still at 4 thus shows that nothing was sent.
  server.isDown = true;
  await actions.enableModerationRights('dora');
  expect(server.moderators).toHaveLength(4);
  expect(showFailure).toHaveBeenCalledOnce();
});

test('an answer that was on its way before a command takes nothing back', async () => {
  const { server, store, actions } = setUp();
  await pass();
  server.delay = 1000;
  await pass(4500);
  await actions.groupActions.disableMics(['ben']);
  // `map` makes a new array, so the answer under way keeps the old one, with ben not muted and
  // without dora, who is added to the new array below.
  server.people = server.people.map((one) => ({ ...one, isMutedMicFromServer: one.number === 'ben' }));
  server.people.push(person('dora'));
  await pass(500);
  const readMuted = () => store.participants.filter((one) => one.isMutedMicFromServer).map(({ number }) => number);
  // The old answer has arrived by now: dora is missing, hence 3, but ben stays muted as the
  // command left him.
  expect([readMuted(), store.allCount]).toEqual([['ben'], 3]);
  await pass(1000);
  expect([readMuted(), store.allCount]).toEqual([['ben'], 4]);
  await pass(5000);
  // Counted from the start of the test, as the record isn't cleared here.
  expect(server.polls).toHaveLength(4);
});

test('only accepted hands go down; a refused spectator is silent, a refused move to the stream polls anew', async () => {
  const { server, store, actions, showFailure } = setUp();
  server.people = ['a', 'b', 'c'].map((number) => person(number, { isRequestedWord: true }));
  await pass(4000);
  await actions.groupActions.confirmRequestWord(['a', 'b', 'c']);
  // The fake accepted only b and c, so the hand of a is still up.
  expect(numbersOf(store.requestedWordGroup)).toEqual(['a']);

  server.polls = [];
  // This refusal goes to the log only, and must neither move the participant nor cause another
  // poll.
  await actions.moveToSpectators('b');
  expect([store.spectatorsGroup, server.polls]).toEqual([[], []]);
  await actions.moveToStream('b');
  await pass();
  expect(server.polls).toHaveLength(1);
  expect(showFailure).not.toHaveBeenCalled();
});
