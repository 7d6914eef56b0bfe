/*
 * Tests the rules for a single conference, the division into sections, and the store that polls
 * the list. The store tests run on fake timers against a mocked request, and move the clock to let
 * polls happen. They cover what an answer or a failure does to the data, the tab and an open
 * dialog, when the next poll comes, and what is left after the end. The helper startList wires the
 * store to its sources and gives the tests handles on them.
 */
import { deferred } from '@pelora/utils';
import type { ConferencesByRole } from '@pelora/vcs-api';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';

import type { ConferenceEntry } from '../contracts';
import { FormDialogs } from '../screen/FormDialogs';
import { futureStopTime, getRowButton, scheduledStartTime } from './conferenceEntries';
import { createConferencesListStore } from './createConferencesListStore';
import { getSections } from './sections';

const INTERVAL = 60_000;

/**
 * By default a permanent conference that is neither active nor scheduled; each test names just the
 * fields that matter to it.
 */
const entry = (number: string, fields: Partial<ConferenceEntry> = {}): ConferenceEntry => ({
  number,
  description: number,
  active: false,
  temporary: false,
  startTime: null,
  stopTime: null,
  schedules: null,
  ...fields,
});

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Starts a store whose polls answer with the first list unless a test says otherwise. A promise
 * may be given instead, to hold the answer back.
 */
function startList(first: ConferencesByRole | Promise<ConferencesByRole>) {
  // Cloned for each poll, so that equal answers are still different objects, as they would be from
  // a server.
  const requestConferences = vi.fn(async () => structuredClone(await first));
  const listeners = new Set<() => void>();
  // Read by the store through this same object, so a test can change the flag while polling goes
  // on.
  const appStateState = { isReadyApp: true };
  const dialogs = new FormDialogs();
  const onChangeModeratorPermissions = (listener: () => void) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  };
  const store = createConferencesListStore(
    { appStateState, onChangeModeratorPermissions, requestInterval: INTERVAL, serverApi: { requestConferences } },
    dialogs,
  );
  const stop = store.start();
  // Also runs where a test has already stopped the list, so stopping twice has to be harmless.
  onTestFinished(stop);
  // Sets the answer for one request and moves on by an interval. Later requests fall back to the
  // first list.
  async function poll(answer: ConferencesByRole | 'fails') {
    if (answer === 'fails') requestConferences.mockRejectedValueOnce(new Error('Away'));
    else requestConferences.mockResolvedValueOnce(structuredClone(answer));
    await vi.advanceTimersByTimeAsync(INTERVAL);
  }
  return { store, stop, poll, dialogs, listeners, appStateState, requestConferences };
}

// The third conference waits for its schedule and has no button. The fourth differs in being
// permanent, so it can be called; its empty list of schedules still counts, which keeps "start"
// from the moderator.
test.each([
  [{ active: true, temporary: true, schedules: [] }, 'call', 'call'],
  [{}, 'start', 'call'],
  [{ temporary: true, schedules: [] }, undefined, undefined],
  [{ schedules: [] }, 'call', 'call'],
])('%j has the button %s for a moderator, and %s for a participant', (fields, moderator, participant) => {
  expect([true, false].map((is) => getRowButton(entry('1', fields), is))).toEqual([moderator, participant]);
});

test('only a temporary conference counts down to its next start, and only one that shuts down to its stop', () => {
  // Now is 10: the date 5 is past, and 30 is the first later one in the order of the list, so the
  // search ends there.
  const schedules = [{ date: 5 }, { date: 30 }, { date: 20 }];
  const starts = [{ temporary: true }, {}, { temporary: true, active: true }];
  expect(starts.map((is) => scheduledStartTime(entry('1', { ...is, schedules }), 10))).toEqual([
    30,
    undefined,
    undefined,
  ]);
  // A stop at 11 is ahead, one at exactly 10 is not, and the third lacks the shutdown flag.
  const stops = [{ shutdown: true, stopTime: 11 }, { shutdown: true, stopTime: 10 }, { stopTime: 11 }];
  expect(stops.map((is) => futureStopTime(entry('1', is), 10))).toEqual([11, undefined, undefined]);
});

test.each([
  ['all', { regulars: ['a', 'b'], scheduledConferences: ['b', 'd'], conferences: ['a', 'c', 'e'] }],
  ['moderator', { scheduledConferences: ['b'], conferences: ['a', 'c'] }],
  ['participant', { scheduledConferences: ['d'], conferences: ['e'] }],
] as const)('the sections of the tab %s', (tab, expected) => {
  // Under "all", b stands both among the regulars and among the scheduled. The temporary c is no
  // regular, and e is active, so its empty schedules do not make it a scheduled one.
  const moderator = [entry('a'), entry('b', { schedules: [] }), entry('c', { temporary: true })];
  const participant = [entry('d', { schedules: [] }), entry('e', { schedules: [], active: true })];
  const sections = getSections({ moderator, participant }, tab);
  // Compared as a list of pairs, so the order of the sections is checked along with their rows.
  expect(sections.map(({ title, rows }) => [title, rows.map((row) => row.entry.number)])).toEqual(
    Object.entries(expected),
  );
});

test('the chosen tab stays until the roles change, and an equal answer changes nothing', async () => {
  const own = { moderator: [entry('a')], participant: [] };
  const { store, poll } = startList(own);
  // Moves no time, but lets the promises of the first poll settle.
  await vi.advanceTimersByTimeAsync(0);
  const { data, tab } = store.state;
  expect(tab).toBe('moderator');

  store.setTab('all');
  await poll(own);
  // The very same object, not just an equal one: rows tied to the identity of their entries depend
  // on it.
  expect(store.state.data).toBe(data);
  await poll('fails');
  expect(store.state).toMatchObject({ isFailed: true, data: undefined });
  await poll(own);
  // The sole role is still moderator after the failure, so the tab chosen by hand is kept.
  expect(store.state).toMatchObject({ isFailed: false, data: own, tab: 'all' });
  // Now the sole role is participant, which overrides the chosen tab.
  await poll({ moderator: [], participant: [entry('b')] });
  expect(store.state.tab).toBe('participant');
});

// The columns are the event, whether there are unsaved changes, the next answer, and whether the
// dialog stays open. Unsaved changes keep it open in every case; without them a failure or a
// change of section closes it, but a new description does not.
test.each([
  ['a failed poll', false, 'fails', false],
  ['a failed poll', true, 'fails', true],
  ['a renaming', false, [entry('a', { description: 'Other' })], true],
  ['a move to another section', false, [entry('a', { schedules: [] })], false],
  ['a move to another section', true, [entry('a', { schedules: [] })], true],
  ['the loss of its row', true, [entry('b')], true],
] as const)('after %s, settings with unsaved changes: %s', async (_, isUnsaved, answer, staysOpen) => {
  const { poll, dialogs } = startList({ moderator: [entry('a')], participant: [] });
  await vi.advanceTimersByTimeAsync(0);
  dialogs.show({ kind: 'settings', conference: entry('a') });
  dialogs.setUnsaved(isUnsaved);
  await poll(answer === 'fails' ? answer : { moderator: [...answer], participant: [] });
  expect(dialogs.shown !== undefined).toBe(staysOpen);
});

test('after a failure the list is back within 10 s, and a server that stays away is asked ever more seldom', async () => {
  const own = { moderator: [entry('a')], participant: [] };
  const { store, poll, requestConferences } = startList(own);
  await vi.advanceTimersByTimeAsync(0);
  await poll('fails');
  expect(store.state.data).toBeUndefined();
  // Far less than the interval of 60 s, so the retry after a failure does not wait for the usual
  // turn.
  await vi.advanceTimersByTimeAsync(10_000);
  expect(store.state.data).toEqual(own);

  requestConferences.mockClear();
  requestConferences.mockRejectedValue(new Error('Away'));
  // Ten intervals of failures must bring fewer than 20 requests, though a retry every 10 s would
  // make about 60.
  await vi.advanceTimersByTimeAsync(10 * INTERVAL);
  expect(requestConferences.mock.calls.length).toBeLessThan(20);
});

test('a hidden page polls more slowly; new rights and closed settings poll at once, but not after the end', async () => {
  const list = startList({ moderator: [], participant: [] });
  const countAfter = async (time: number) => {
    await vi.advanceTimersByTimeAsync(time);
    return list.requestConferences.mock.calls.length;
  };
  list.appStateState.isReadyApp = false;
  // The first poll is made at once. While the app is not ready the second comes after three
  // intervals, and not a millisecond earlier.
  expect([await countAfter(3 * INTERVAL - 1), await countAfter(1)]).toEqual([1, 2]);
  for (const listener of list.listeners) listener();
  expect(await countAfter(0)).toBe(3);
  // Closing the editor of a conference asks for a fresh list without waiting for the interval.
  list.dialogs.close({ kind: 'editor', conference: entry('a') });
  expect(await countAfter(0)).toBe(4);
  // The close offers another poll, but the stop follows before any time passes. Neither that offer
  // nor the rerun after the stop may raise the count above 4.
  list.dialogs.close({ kind: 'create' });
  list.stop();
  list.store.rerun();
  expect([await countAfter(9 * INTERVAL), list.listeners.size]).toEqual([4, 0]);
});

test('a planned conference is asked for when it begins, and soon again if the server is late', async () => {
  const inTime = (seconds: number) => ({
    temporary: true,
    schedules: [{ date: Date.now() + seconds * 1000, duration: 30 }],
  });
  // Two conferences that begin together should cost one request. The third is 40 days ahead, or
  // 3,456,000,000 ms, more than the 2,147,483,647 that a timer delay can hold, and must not
  // disturb the nearer ones.
  const planned = [entry('a', inTime(20)), entry('b', inTime(20)), entry('c', inTime(40 * 24 * 3600))];
  const { store, stop, requestConferences } = startList({ moderator: planned, participant: [] });
  // The wait is 20 s plus 1 to 3 s of chance, so at 20 s there is still the first request alone,
  // and by 23 s the second has been made.
  await vi.advanceTimersByTimeAsync(20_000);
  expect(requestConferences).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(3000);
  expect(requestConferences).toHaveBeenCalledTimes(2);

  const begun = { moderator: [entry('a', { temporary: true, active: true })], participant: [] };
  requestConferences.mockResolvedValueOnce(begun);
  // The second request came 1 to 3 s after the start. That distance plus another 1 to 3 s gives a
  // wait of at most 6 s.
  await vi.advanceTimersByTimeAsync(6000);
  expect(store.state.data).toEqual(begun);
  stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('a list that ends before its first answer leaves nothing behind', async () => {
  const answer = deferred<ConferencesByRole>();
  const { store, stop, listeners } = startList(answer.promise);
  // The first request is now under way, so the stop below falls between question and answer.
  await vi.advanceTimersByTimeAsync(0);
  stop();
  answer.resolve({ moderator: [entry('a')], participant: [] });
  await vi.advanceTimersByTimeAsync(0);
  expect([store.state.data, listeners.size, vi.getTimerCount()]).toEqual([undefined, 0, 0]);
});
