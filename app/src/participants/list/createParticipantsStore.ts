/*
 * Holds the people of one conference in observable boxes and derives the sorted list, the groups
 * and the counts from them. A list enters through setParticipants, which compares it with the map
 * in place and replaces just the entries that differ. Silence marks and the clock difference stand
 * beside the map in one plain object that the participants share, so changing those replaces
 * nobody. Status is separate: filling the store doesn't make it active, so whoever feeds it also
 * has to call setActive or setFailed.
 */
import { action, compareStructural, computed, observable } from 'mobx';

import type {
  ParticipantsCountInfo,
  ParticipantsSnapshot,
  ParticipantsStore,
  ParticipantsStoreStatus,
  PurgatoryParticipant,
} from '../contracts';
import { isSameNumber } from '../../shared';
import { MicrophoneMarks } from './MicrophoneMarks';
import { ModelParticipant } from './ModelParticipant';
import { compareByRaiseTime, compareParticipantsByPresence, deriveList, deriveValue } from './order';
import { hasSameFields, toParticipantFields } from './participantFields';
import { whiteNoiseEstimator } from './whiteNoise';

const UNKNOWN_COUNTS: ParticipantsCountInfo = { total: undefined, max: undefined };

/**
 * Order plays no part: 1, 2 and 2, 1 are the same people. Numbers are compared exactly here, with
 * case.
 */
function hasSameNumbers(known: ReadonlyMap<string, unknown>, list: readonly { number: string }[]): boolean {
  return known.size === list.length && list.every(({ number }) => known.has(number));
}

/** The participants of one conference. It asks no server: a starter feeds it. */
export function createParticipantsStore() {
  const status = observable.box<ParticipantsStoreStatus>('NOT_AVAILABLE');
  // Observed by reference alone: changing the map in place would notify nobody, so fill always
  // works on a new one.
  const byNumber = observable.box<ReadonlyMap<string, ModelParticipant>>(new Map(), { deep: false });
  // For these boxes, a value with equal content counts as no change, though each poll builds new
  // objects.
  const structural = { deep: false, equals: compareStructural };
  const purgatory = observable.box<readonly PurgatoryParticipant[]>([], structural);
  const counts = observable.box(UNKNOWN_COUNTS, structural);
  const noise = whiteNoiseEstimator();
  // Every ModelParticipant keeps a reference to this object, so it has to be changed in place; a
  // new object would leave the participants that were kept with old times.
  const times = { marks: new MicrophoneMarks(), differenceFromSystemTime: 0 };
  let lastServerTime: number | undefined;

  // A Map yields its values in the order in which the keys were first set, which is how the
  // server's order survives replacements.
  const getAll = deriveList(() => [...byNumber.get().values()]);
  // toSorted copies; sorting in place would spoil the server's order that getAll hands out.
  const getSorted = deriveList(() => getAll().toSorted(compareParticipantsByPresence));
  const deriveGroup = (isMember: (participant: ModelParticipant) => boolean) =>
    deriveList(() => getSorted().filter(isMember));
  const getModerators = deriveGroup(({ isModerator }) => isModerator);
  const getOnline = deriveGroup(({ isOnline }) => isOnline);
  const getOnlineModerators = deriveList(() => getModerators().filter(({ isOnline }) => isOnline));
  const getRaisedHands = deriveGroup((each) => each.isRequestedWordGroup);
  // Sorted apart from getRaisedHands, so the count further down needs no sorting by time.
  const getRequestedWordGroup = deriveList(() => getRaisedHands().toSorted(compareByRaiseTime));
  // This group also follows the microphone clock: somebody who has gone quiet drops out after 15
  // seconds, at the next tick, without a new list.
  const getSpokeLastTime = deriveGroup((each) => each.isSpokeLastTimeGroup);
  const getModeratorsGroup = deriveGroup((each) => each.isModeratorsGroup);
  const getOnlineModeratorsGroup = deriveGroup((each) => each.isOnlineModeratorsGroup);
  const getSpectatorsGroup = deriveGroup((each) => each.isSpectatorsGroup);
  const getOnlineGroup = deriveGroup((each) => each.isOnlineGroup);
  const getOfflineGroup = deriveGroup((each) => each.isOfflineGroup);

  // The frame of the call asks for these. They must not draw it again whenever somebody gets louder.
  const getModeratorNumbers = deriveList(() => getModerators().map(({ number }) => number));
  const getOnlineNumbers = deriveList(() => getOnline().map(({ number }) => number));
  const getOnlineModeratorNumbers = deriveList(() => getOnlineModerators().map(({ number }) => number));
  const getAllCount = deriveValue(() => byNumber.get().size);
  const getRequestedWordCount = deriveValue(() => getRaisedHands().length);
  // As a computed value it stays true from AVAILABLE to ACTIVE, so that step disturbs none of its
  // observers.
  const isReady = computed(() => status.get() === 'AVAILABLE' || status.get() === 'ACTIVE');

  const hasModerator = (number: string | undefined) => getModeratorNumbers().some((each) => isSameNumber(each, number));
  const countOthers = (numbers: readonly string[], user: string | undefined) =>
    numbers.filter((number) => !isSameNumber(number, user)).length;

  function noteServerTime(serverTime: number | undefined) {
    // After a command the last list comes again, and its time is no longer the present.
    if (serverTime === lastServerTime) return;
    lastServerTime = serverTime;
    // With a local clock at 100250 and a server time of 100000, the difference is 250. A missing,
    // zero or negative time gives 0, which treats both clocks as equal.
    times.differenceFromSystemTime = serverTime && serverTime > 0 ? Date.now() - serverTime : 0;
  }

  // Merges a list into the map so that whoever is unchanged stays the same object. With the same
  // people as before, it works on a copy and replaces single entries in their old places;
  // otherwise it starts empty, which drops those who left and takes the order of the records.
  function fill(records: ParticipantsSnapshot['participants']) {
    const known = byNumber.get();
    // Whenever somebody comes or goes, the order is the server's again and nobody has spoken yet.
    const isRebuilt = !hasSameNumbers(known, records);
    if (isRebuilt) times.marks.reset();
    const next = new Map(isRebuilt ? [] : known);
    let hasChanged = isRebuilt;
    // The volumes go in before the level is read, so this list already counts in the noise level
    // that its own microphones are judged by.
    noise.addVolumes(records.map(({ volume }) => volume));
    const { whiteNoiseLevel } = noise;
    for (const record of records) {
      const fields = toParticipantFields(record, whiteNoiseLevel);
      const previous = known.get(fields.number);
      if (previous && hasSameFields(previous, fields)) {
        // A copied map holds this participant already; a rebuilt one is empty, so the old object
        // has to be carried over.
        if (isRebuilt) next.set(fields.number, previous);
        continue;
      }
      // Needs the old fields, so it runs before they are replaced. After a rebuild it is skipped,
      // since the marks have just been cleared and should stay so.
      if (previous && !isRebuilt) times.marks.maybeUpdateTimestamp(previous, fields);
      next.set(fields.number, new ModelParticipant(fields, times));
      hasChanged = true;
    }
    // A new map is a change to observers even with equal content, so a poll without news must not
    // set it.
    if (hasChanged) byNumber.set(next);
  }

  // Follows the same rule as fill: the order stays while the numbers do, and starts afresh
  // otherwise. Copying just number and name keeps changes in other fields from counting, and the
  // structural box ignores an equal result.
  function fillPurgatory(entries: readonly PurgatoryParticipant[]) {
    const known = new Map(purgatory.get().map((entry) => [entry.number, entry]));
    const next = new Map(hasSameNumbers(known, entries) ? known : []);
    for (const { number, name } of entries) next.set(number, { number, name });
    purgatory.set([...next.values()]);
  }

  // One action, so observers see people, purgatory and counts change together and not a mixture of
  // two lists.
  const setParticipants = action((list: ParticipantsSnapshot) => {
    const { participants, totalOnline: total, maxParticipants: max } = list;
    noteServerTime(participants[0]?.serverTimestampInMilliseconds);
    fill(participants);
    fillPurgatory(list.purgatoryParticipants);
    // Half a pair is dropped: a total of 5 without a maximum gives UNKNOWN_COUNTS. Zero is a real
    // value and is kept, since the test is for undefined.
    counts.set(total === undefined || max === undefined ? UNKNOWN_COUNTS : { total, max });
  });

  // The getters read observables at the moment of access, so destructuring the store takes a value
  // that no longer follows.
  const store = {
    get isNotAvailable() {
      return status.get() === 'NOT_AVAILABLE';
    },
    get isAvailable() {
      return status.get() === 'AVAILABLE';
    },
    get isActive() {
      return status.get() === 'ACTIVE';
    },
    get isFailed() {
      return status.get() === 'FAILED';
    },
    get isReadyToInteract() {
      return isReady.get();
    },

    get allParticipants() {
      return getAll();
    },
    get participants() {
      return getSorted();
    },
    get moderators() {
      return getModerators();
    },
    get online() {
      return getOnline();
    },
    get requestedWordGroup() {
      return getRequestedWordGroup();
    },
    get spokeLastTimeParticipants() {
      return getSpokeLastTime();
    },
    get moderatorsGroup() {
      return getModeratorsGroup();
    },
    get onlineModeratorsGroup() {
      return getOnlineModeratorsGroup();
    },
    get spectatorsGroup() {
      return getSpectatorsGroup();
    },
    get onlineGroup() {
      return getOnlineGroup();
    },
    get offlineGroup() {
      return getOfflineGroup();
    },
    get purgatoryParticipants() {
      return purgatory.get();
    },

    get allCount() {
      return getAllCount();
    },
    get isEmpty() {
      return getAllCount() === 0;
    },
    get isSoleParticipant() {
      return getAllCount() === 1;
    },
    get requestedWordGroupCount() {
      return getRequestedWordCount();
    },
    get countOnline() {
      return getOnlineNumbers().length;
    },
    get countOnlineModerators() {
      return getOnlineModeratorNumbers().length;
    },
    get participantsCountInfo() {
      return counts.get();
    },

    getAllParticipants: getAll,
    getPurgatoryParticipants: () => purgatory.get(),
    // The exact lookup is tried first; the whole list is searched, by isSameNumber, only when that
    // misses.
    getParticipantByNumber: (number: string) =>
      byNumber.get().get(number) ?? getAll().find((each) => isSameNumber(each.number, number)),
    hasOnline: (number: string | undefined) => getOnlineNumbers().some((each) => isSameNumber(each, number)),
    hasModerator,
    getCountOnlineModeratorsWithoutUser: (user: string | undefined) => countOthers(getOnlineModeratorNumbers(), user),
    getCountOnlineParticipantsWithoutUser: (user: string | undefined) => countOthers(getOnlineNumbers(), user),
    // If the user is the one moderator online, the others count 0 and this holds; a second one
    // online makes it 1 and false.
    hasUserAsOnlyOnlineModerator: (user: string | undefined) =>
      hasModerator(user) && countOthers(getOnlineModeratorNumbers(), user) === 0,
    hasOnlyCurrentModerator: (user: string | undefined) => getAllCount() === 1 && hasModerator(user),

    setParticipants,
    setAvailable: action(() => status.set('AVAILABLE')),
    setActive: action(() => status.set('ACTIVE')),
    setFailed: action(() => status.set('FAILED')),
    resetParticipantsWithStatus: action(() => {
      // Emptying goes through the usual path, which also clears the marks, the clock difference
      // and the counts. The volumes outlive an empty list, so they are reset separately.
      setParticipants({ participants: [], purgatoryParticipants: [] });
      noise.resetVolumes();
      status.set('NOT_AVAILABLE');
    }),
  };
  // satisfies checks the public contract without narrowing the type, so ParticipantsStoreInstance
  // keeps the groups and the setters.
  return store satisfies ParticipantsStore;
}

/** The store as this feature knows it: with its groups, and open to whoever fills it. */
export type ParticipantsStoreInstance = ReturnType<typeof createParticipantsStore>;

/**
 * Returns a function, so the counts are read at each call and an observing caller follows them.
 */
export const getParticipantsCountInfo = (store: ParticipantsStore) => () => store.participantsCountInfo;
