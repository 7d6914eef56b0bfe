/*
 * Keeps the people of the moderator's panel and those in purgatory, each in a map by number that
 * is replaced whole at every fill. Groups, call targets and counts are computed from the sorted
 * participants, so one fill updates them together. Unchanged people keep their object, which lets
 * the shallow comparison of derived lists hold back needless updates.
 */
import { action, observable } from 'mobx';

import type { PurgatoryParticipant } from '../contracts';
import { MicrophoneMarks } from '../list/MicrophoneMarks';
import { compareByRaiseTime, compareParticipantsByPresence, deriveList, deriveValue } from '../list/order';
import { ModerationParticipant, type ModerationParticipantSnapshot } from './ModerationParticipant';

/** Those who stay keep their places, and newcomers go to the end: no row moves away under a moderator's pointer. */
function keepPlaces<Entry>(known: ReadonlyMap<string, Entry>, received: ReadonlyMap<string, Entry>) {
  // Setting a key that a Map already has keeps its position. With a, b, c known and c, d, a
  // received, this gives a, b, c, d, and then a, c, d once b is dropped.
  const next = new Map(known);
  for (const [number, entry] of received) next.set(number, entry);
  // `next` holds everybody from both maps, so it is larger than `received` only if somebody left.
  if (next.size > received.size) for (const number of known.keys()) if (!received.has(number)) next.delete(number);
  return next;
}

export const excludeLeadAndLecturer = (participants: readonly ModerationParticipant[]) =>
  participants.filter(({ isLead, isLecturer }) => !isLead && !isLecturer);

/**
 * Remote browsers drop out too, as they have no role to change.
 */
export const selectTargetsForMoveToSpectators = (participants: readonly ModerationParticipant[]) =>
  excludeLeadAndLecturer(participants).filter((each) => each.isAvailableRoleActions);

export const numbersOf = (participants: readonly { number: string }[]) => participants.map(({ number }) => number);

/** The participants of the moderator's panel, with an order and microphone marks that outlast a join. */
export class ModerationParticipantsList {
  /**
   * Compared by reference only, so the map must be replaced and not changed in place.
   */
  readonly #byNumber = observable.box<ReadonlyMap<string, ModerationParticipant>>(new Map(), { deep: false });
  readonly #marks = new MicrophoneMarks();
  /**
   * The sort is stable: people of equal presence stay in the order of the map.
   */
  readonly #getSorted = deriveList(() => [...this.#byNumber.get().values()].toSorted(compareParticipantsByPresence));

  readonly getRequestedWordGroup = deriveList(() =>
    this.#select((each) => each.isRequestedWordGroup).toSorted(compareByRaiseTime),
  );
  /**
   * The predicates run only when a group is read, not while the fields are being set up.
   */
  readonly getRecentlySpokeGroup = this.#deriveGroup((each) => each.isSpokeLastTimeGroup);
  readonly getModeratorsGroup = this.#deriveGroup((each) => each.isModeratorsGroup);
  readonly getOnlineGroup = this.#deriveGroup((each) => each.isOnlineGroup);
  readonly getSurfoGroup = this.#deriveGroup((each) => each.isSurfoGroup);
  readonly getSpectatorsGroup = this.#deriveGroup((each) => each.isSpectatorsGroup);
  readonly getOfflineGroup = this.#deriveGroup((each) => each.isOfflineGroup);
  readonly getOfflineTargetsForCall = deriveList(() => this.getOfflineGroup().filter((each) => each.isAllowCall));

  readonly getCountActiveAllParticipants = this.#deriveCount((each) => each.isActiveParticipant);
  /**
   * The complement of the active count, so the two add up to everybody in the list.
   */
  readonly getCountDisconnectedAllParticipants = this.#deriveCount((each) => !each.isActiveParticipant);
  readonly getCountOnlineAllModerators = this.#deriveCount((each) => each.isOnline && each.isModerator);
  readonly getCountOnlineParticipantsAvailableForRoleChange = this.#deriveCount(
    (each) => each.isOnline && each.isAvailableRoleActions,
  );

  /**
   * Takes the complete list: whoever is absent from it is removed, and an empty one clears the
   * panel.
   */
  readonly fill = action((snapshots: readonly ModerationParticipantSnapshot[]) => {
    const known = this.#byNumber.get();
    const received = new Map<string, ModerationParticipant>();
    for (const snapshot of snapshots) {
      const { number } = snapshot;
      const previous = known.get(number);
      // Snapshots don't change, so the same reference means the same state and the old object can
      // stay.
      if (previous?.hasSnapshot(snapshot)) {
        received.set(number, previous);
        continue;
      }
      // Must come before the map is replaced, while the previous state is still at hand. A number
      // that is new, or back after an absence, has its old marks forgotten instead.
      if (previous) this.#marks.maybeUpdateTimestamp(previous, snapshot);
      else this.#marks.forget(number);
      received.set(number, new ModerationParticipant(snapshot, this.#marks));
    }
    this.#byNumber.set(keepPlaces(known, received));
  });

  #select(isMember: (participant: ModerationParticipant) => boolean) {
    return this.#getSorted().filter(isMember);
  }

  #deriveGroup(isMember: (participant: ModerationParticipant) => boolean) {
    return deriveList(() => this.#select(isMember));
  }

  #deriveCount(isMember: (participant: ModerationParticipant) => boolean) {
    return deriveValue(() => this.#select(isMember).length);
  }
}

export class ModerationPurgatoryList {
  readonly #byNumber = observable.box<ReadonlyMap<string, PurgatoryParticipant>>(new Map(), { deep: false });

  readonly getParticipants = deriveList(() => [...this.#byNumber.get().values()]);

  /**
   * If a number occurs twice, the later entry counts.
   */
  readonly fill = action((entries: readonly PurgatoryParticipant[]) => {
    const received = new Map(entries.map((entry) => [entry.number, entry]));
    this.#byNumber.set(keepPlaces(this.#byNumber.get(), received));
  });
}
