/*
 * These tests feed whole lists of records to the participants store, as polls would, and read back
 * what it derives: order, recent speakers, moderators and clock difference. The noise estimator is
 * also driven directly with plain volumes. Time-dependent cases run on fake timers, and real ones
 * return after each test. Observed values are read through an autorun, so a test sees what a view
 * would see, including how often it is told.
 */
import { autorun } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';

import { numbersOf } from '../moderation/ModerationParticipantsList';
import { GONE, GUEST, listOf, person } from '../testRecords';
import { createParticipantsStore } from './createParticipantsStore';
import { whiteNoiseEstimator } from './whiteNoise';

afterEach(() => void vi.useRealTimers());

test('the noise level follows the quietest open microphone', () => {
  const noise = whiteNoiseEstimator();
  const levelAfter = (...volumes: number[]) => {
    noise.addVolumes(volumes);
    return noise.whiteNoiseLevel;
  };
  // Samples are 10, 10, none, 10, 10. The steps are 10/1, 10/2, 10/3 and 10/4, so the estimate
  // goes 0, 10, 15, 11.67, 9.17 and is rounded on reading. Two silent microphones give no sample
  // and leave 15 alone.
  expect([levelAfter(0, 10, 80), levelAfter(10), levelAfter(0, 0), levelAfter(10), levelAfter(10)]).toEqual([
    10, 15, 15, 12, 9,
  ]);
  noise.resetVolumes();
  expect(levelAfter(40, 5)).toBe(5);
});

test('people stand by presence; equals keep their places until somebody comes or goes', () => {
  const store = createParticipantsStore();
  const [gone, guest, a, b] = [person('gone', GONE), person('guest', GUEST), person('a'), person('b')] as const;
  store.setParticipants(listOf(gone, guest, a, b));
  store.setParticipants(listOf(b, a, guest, gone));
  expect(numbersOf(store.participants)).toEqual(['a', 'b', 'guest', 'gone']);
  store.setParticipants(listOf(b, a, gone));
  expect(numbersOf(store.participants)).toEqual(['b', 'a', 'gone']);
});

test('who spoke counts down for 15 seconds on one clock, which then stops; a join ends the count', () => {
  vi.useFakeTimers();
  const store = createParticipantsStore();
  const tell = (volume: number, ...more: string[]) =>
    store.setParticipants(
      listOf(person('quiet', { volume: 5 }), person('a', { volume }), ...more.map((number) => person(number))),
    );
  let left: number[] = [];
  // Runs at once and again after each change, so `left` holds the latest durations without asking
  // the store again.
  const stop = autorun(() => {
    left = store.spokeLastTimeParticipants.map((each) => each.durationHealthActualLastMicActivity);
  });
  const leftAfter = (ms: number) => {
    vi.advanceTimersByTime(ms);
    return left;
  };

  tell(40);
  expect(leftAfter(20_000)).toEqual([15_000]);
  tell(0);
  // At 0 ms the speaker is still listed; only the next tick removes the entry. The autorun is
  // still watching when the timer count is checked.
  expect([leftAfter(6000), leftAfter(9000), leftAfter(1000)]).toEqual([[9000], [0], []]);
  expect(vi.getTimerCount()).toBe(0);

  tell(40);
  tell(0);
  tell(0, 'newcomer');
  expect(left).toEqual([]);
  stop();
});

test('questions about moderators ignore case, and a louder voice does not ask them again', () => {
  const store = createParticipantsStore();
  const anna = person('Anna', { isModerator: true });
  store.setParticipants({ ...listOf(anna), totalOnline: 1 });
  expect([store.hasOnlyCurrentModerator('ANNA'), store.participantsCountInfo.total]).toEqual([true, undefined]);

  store.setParticipants(listOf(anna, person('clara', { ...GONE, isModerator: true, type: 'Teleporter' })));
  expect([store.hasOnlyCurrentModerator('anna'), store.hasUserAsOnlyOnlineModerator('anna')]).toEqual([false, true]);
  expect(store.getParticipantByNumber('CLARA')?.type).toBe('unknown');

  const ask = vi.fn(() => store.hasModerator('anna'));
  const stop = autorun(ask);
  // Only the first run of the autorun may count: the volume changes, but the answer does not.
  store.setParticipants(listOf({ ...anna, volume: 30 }, person('clara', { ...GONE, isModerator: true })));
  expect(ask).toHaveBeenCalledOnce();
  stop();
});

test("the server's clock is not taken anew from a list that comes again after a command", () => {
  vi.useFakeTimers({ now: 100_000 });
  const store = createParticipantsStore();
  const anna = person('anna', { serverTimestampInMilliseconds: 40_000 });
  store.setParticipants(listOf(anna));
  vi.advanceTimersByTime(30_000);
  store.setParticipants(listOf({ ...anna, isSpectator: true }));
  // 100,000 - 40,000 = 60,000. Taken anew after the 30 seconds, the same timestamp would give
  // 90,000.
  expect(store.participants[0]?.differenceFromSystemTime).toBe(60_000);
});
