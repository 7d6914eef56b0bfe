/*
 * Drives the three stores of the conference form through their public state, with plain objects
 * and closures standing in for the server and the app. The inputs a store should react to are MobX
 * observables, so a test changes them in an action and then reads the state again. Presence
 * subscriptions and page offsets are recorded by the fakes, which lets a test check what was asked
 * as well as what is shown. The stores are destroyed through onTestFinished, so a failed
 * expectation leaves no reaction running.
 */
import type { PageRequest } from '@pelora/framework';
import { observable, runInAction, when } from 'mobx';
import { expect, onTestFinished, test } from 'vitest';

import type { PresenceReport } from '../contracts';
import { createInviteOrAddStore } from '../invite/createInviteOrAddStore';
import { createAddParticipantsStore } from './createAddParticipantsStore';
import { createConferenceModeratorsStore } from './createConferenceModeratorsStore';

/**
 * The uuid equals the name, so a test can toggle a row by a readable word while the number stays
 * free to collide between the two sources.
 */
const entry = (number: string, name: string) => ({ uuid: name, number, name });

function openPicker() {
  // Observable, because the getters below read it at call time and a later change must reach the
  // store.
  const host = observable({ participants: [{ number: '9' }], isBookSynced: true });
  const following = new Map<string[], (reports: PresenceReport[]) => void>();
  const store = createAddParticipantsStore({
    coreApi: {
      getContacts: () => [entry('1', 'Annie'), entry('2', 'Ben'), entry('9', 'In already')],
      getAddressBook: () => [entry('1', 'Anna Weber'), entry('3', 'Clara')],
      hasSyncedContacts: () => true,
      hasSyncedAddressBook: () => host.isBookSynced,
    },
    serverApi: {
      onChangeStatuses(numbers, callback) {
        // The key is the array instance, not its content, so two subscriptions to the same numbers
        // would stay apart and each one's stop function removes just its own entry.
        following.set(numbers, callback);
        return () => following.delete(numbers);
      },
    },
    getParticipants: () => host.participants,
    hasSynced: () => true,
  });
  onTestFinished(() => store.destroy());
  return { host, following, store, picker: store.state };
}

test('the picker gives one record for a number, and none of somebody who has joined meanwhile', () => {
  const { host, picker } = openPicker();
  for (const uuid of ['Annie', 'Ben', 'In already']) picker.toggleContact(uuid);
  picker.toggleAddressBookContact('Anna Weber');
  // Four rows were toggled and two remain. 'In already' has number 9, which is a participant's;
  // Annie and Anna Weber share number 1, and the address book's entry wins.
  expect(picker.getSelectedContacts().map(({ name }) => name)).toEqual(['Anna Weber', 'Ben']);

  // One action changes both, so no reaction sees a half-changed host. Ben's number 2 is now a
  // participant's, which drops him from the selection without a toggle.
  runInAction(() => Object.assign(host, { participants: [{ number: '2' }], isBookSynced: false }));
  expect([picker.hasSyncedAddressBook(), picker.hasSelectedContact('Ben')]).toEqual([false, false]);
  expect(picker.getSelectedContacts().map(({ name }) => name)).toEqual(['Anna Weber']);
});

test('presence is followed for a number until its last row has left the screen', () => {
  const { following, store, picker } = openPicker();
  // Number 1 appears in two rows, as a contact and in the book. Two shown minus one hidden leaves
  // one, so it is still followed; number 2 goes from one to none and is let go.
  picker.markVisibility({ visible: ['1', '2', '1'], hidden: [] });
  picker.markVisibility({ visible: [], hidden: ['1', '2'] });
  expect([...following.keys()]).toEqual([['1']]);

  for (const report of following.values()) report([{ number: '1', status: 'dnd' }]);
  expect(picker.getContactsList().map((row) => picker.withStatus(row).status)).toEqual(['dnd', 'offline']);
  store.destroy();
  expect(following.size).toBe(0);
});

test('moderators are sought page by page until all are found, and a newly added one stands first', async () => {
  const offsets: number[] = [];
  const store = createConferenceModeratorsStore({
    coreApi: { hideAllNotifications() {}, showFailedToLoadData() {} },
    serverApi: {
      hasAbortedError: () => false,
      onChangeStatuses: () => () => {},
      // Each page is full and claims a successor, so the search can end only because both
      // moderators were found: 7 lies in rows 0 to 49, 120 in rows 100 to 149, hence three
      // requests.
      getSortedModeratorCandidates({ offset, limit }: PageRequest) {
        offsets.push(offset);
        const data = Array.from({ length: limit }, (_, index) => ({
          number: String(offset + index),
          name: 'Somebody',
        }));
        return { promise: Promise.resolve({ data, isNextPageAvailable: true }), abort() {} };
      },
    },
    getModeratorNumbers: () => ['120', '7'],
    hasAvailable: () => true,
    getInitialModeratorCandidates: () => [],
  });
  onTestFinished(() => store.destroy());
  const { state } = store;
  const listed = () => state.getModeratorsList().map(({ number }) => number);
  await when(() => listed().length > 0);
  expect([listed(), offsets, state.hasLoadMoreAvailable()]).toEqual([['7', '120'], [0, 50, 100], false]);
  // Number 120 is listed already, so adding it has to move the row to the front and not repeat it.
  state.addModeratorsCandidates([{ number: '120', name: 'Somebody' }]);
  expect(listed()).toEqual(['120', '7']);
});

test.each([
  ['alone and online', [{ isSynced: true }, { isOnline: true }], true],
  ['not online yet', [{ isSynced: true }], false],
  ['alone only later', [{ isSynced: true, isAlone: false, isOnline: true }, { isAlone: true }], false],
  ['joined before being online', [{ isSynced: true }, { isAlone: false }, { isAlone: true, isOnline: true }], false],
])('the offer to invite, for a moderator who is %s', (_, changes, isShown) => {
  const call = observable({ isSynced: false, isAlone: true, isOnline: false });
  const store = createInviteOrAddStore({
    hasSynced: () => call.isSynced,
    hasOnline: () => call.isOnline,
    hasAvailableToShowInviteOrAddParticipants: () => call.isAlone,
  });
  onTestFinished(() => store.destroy());
  // Each change is an action of its own, so the store reacts between the steps. In the last case
  // that matters: somebody joins before the moderator is online, and being alone again later
  // doesn't bring the offer back.
  for (const change of changes) runInAction(() => Object.assign(call, change));
  expect(store.state.hasShownModal()).toBe(isShown);
});
