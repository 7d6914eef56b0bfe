/*
 * Runs the watcher on a real participants store, with a notifier that keeps the shown notices in
 * an array. The one test walks through a single story whose steps build on each other: hands go up
 * and down, a name is too long, moderation ends and comes back. `raise` replaces the participants
 * and waits, so that each check sees settled notices.
 */
import { observable, runInAction } from 'mobx';
import { expect, onTestFinished, test, vi } from 'vitest';

import type { Notificator } from '../shared';
import { createParticipantsStore } from './list/createParticipantsStore';
import { GONE, listOf, person } from './testRecords';
import { startWordRequestNotifications } from './wordRequestNotifications';

test("each of the others' hands has one notice for as long as it is up and the user moderates", async () => {
  let shown: string[] = [];
  let clickLatest = () => {};
  const toParticipants = vi.fn();
  // The shortened name doubles as the notice's id, so `shown` lists both what is on the screen and
  // what `hideById` takes away.
  const userRaisedHisHand = {
    async show({ userName, onClick }: { userName: string; onClick(): void }) {
      shown.push(userName);
      clickLatest = onClick;
      return userName;
    },
    hideById: (id: string) => (shown = shown.filter((each) => each !== id)),
    hide: () => (shown = []),
  };
  const isModerator = observable.box(false);
  const participantsStore = createParticipantsStore();
  onTestFinished(
    startWordRequestNotifications({
      participantsStore,
      profileStore: { state: { hasModerator: () => isModerator.get() } },
      connectionStateStore: { state: { getUser: () => 'me' } },
      notificator: { displayWordRequestAlert: { notifications: { userRaisedHisHand } } } as unknown as Notificator,
      getActiveRoom: () => '1',
      toParticipants,
      sendShowWindow: () => {},
    }),
  );
  const raise = (...numbers: string[]) => {
    const hands = numbers.map((number) => person(number, { displayName: number, isRequestedWord: true }));
    // Every list also holds a raised hand with the `GONE` fields, which must never get a notice.
    participantsStore.setParticipants(listOf(...hands, person('gone', { ...GONE, isRequestedWord: true })));
    // Waits for a later turn of the event loop, by when the promises of `show` have settled.
    return new Promise((resolve) => setImmediate(resolve));
  };

  runInAction(() => isModerator.set(true));
  await raise('me', 'ben');
  await raise('me', 'ben', 'clara');
  expect(shown).toEqual(['ben', 'clara']);
  // Dora's hand is down again before her notice has come.
  void raise('clara', 'dora');
  await raise('clara');
  expect(shown).toEqual(['clara']);
  await raise('W'.repeat(300));
  expect(shown).toEqual([`${'W'.repeat(23)}…`]);
  runInAction(() => isModerator.set(false));
  expect(shown).toEqual([]);
  // A click on a notice that outlived the subscription must not lead to the participants.
  clickLatest();
  expect(toParticipants).not.toHaveBeenCalled();
  runInAction(() => isModerator.set(true));
  clickLatest();
  expect(toParticipants).toHaveBeenCalledOnce();
});
