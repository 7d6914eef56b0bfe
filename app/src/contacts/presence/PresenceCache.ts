/*
 * Keeps the presence of numbers along with how long each answer holds and how many subscribers
 * each number has. Subscribing creates or counts up an entry, answers fill it, and unsubscribing
 * counts down but leaves the entry in place for a later cleanup. All of this lives in one
 * observable map, so readers in a reaction follow the changes. The remaining times depend on the
 * clock, which is not observable, so callers have to ask for them again.
 */
import { observable, runInAction } from 'mobx';

import type { ContactStatus } from '../records/values';

export type KnownPresence = { id: string; status: ContactStatus };
export type AnsweredPresence = KnownPresence & { timeToUpdate: number };

type PresenceEntry = {
  readonly id: string;
  status: ContactStatus | 'UNKNOWN';
  /** Of the last answer, in ms since the epoch. */
  updatedAt: number;
  /** For how many ms that answer holds. */
  timeToUpdate: number;
  subscriberCount: number;
};

/** So that a dialog which is opened again soon has its statuses at once. */
const PRESENCE_CLEANUP_DELAY_MS = 40_000;

/**
 * Negative once the answer has run out. An answer of time 0 that holds for 60,000 ms gives -10,000
 * at 70,000: the time to update is then 0 and the time to cleanup 30,000.
 */
const getTimeToStale = ({ updatedAt, timeToUpdate }: PresenceEntry) => updatedAt + timeToUpdate - Date.now();
const getTimeToUpdate = (entry: PresenceEntry) => (entry.status === 'UNKNOWN' ? 0 : Math.max(0, getTimeToStale(entry)));
const getTimeToCleanup = (entry: PresenceEntry) => Math.max(0, getTimeToStale(entry) + PRESENCE_CLEANUP_DELAY_MS);
/**
 * Infinity for an empty list, so a caller must limit it before setting a timer.
 */
const getLeast = (times: number[]) => times.reduce((least, time) => Math.min(least, time), Infinity);

/** The last known status of each number, observable. An entry is tracked while somebody subscribes to it. */
export class PresenceCache {
  readonly #entries = observable.map<string, PresenceEntry>();

  get isTrackedEntries(): boolean {
    return this.#select(true).length > 0;
  }

  get isUntrackedEntries(): boolean {
    return this.#select(false).length > 0;
  }

  get trackedStaleForUpdateIds(): string[] {
    return this.#select(true).flatMap((entry) => (getTimeToUpdate(entry) === 0 ? entry.id : []));
  }

  getMinTrackedEntryTtl(): number {
    return getLeast(this.#select(true).map(getTimeToUpdate));
  }

  getMinUntrackedEntryTtl(): number {
    return getLeast(this.#select(false).map(getTimeToCleanup));
  }

  getEntries(ids: readonly string[]): KnownPresence[] {
    return ids.flatMap((id) => {
      const status = this.#entries.get(id)?.status ?? 'UNKNOWN';
      return status === 'UNKNOWN' ? [] : { id, status };
    });
  }

  fill(list: readonly AnsweredPresence[]): void {
    runInAction(() => {
      // Leaves subscriberCount alone, as the answer doesn't carry it. A number that isn't in the
      // map gets an entry without subscribers.
      for (const answer of list) Object.assign(this.#ensure(answer.id), answer, { updatedAt: Date.now() });
    });
  }

  subscribeToEntries(ids: readonly string[]): void {
    runInAction(() => {
      for (const id of ids) this.#ensure(id).subscriberCount += 1;
    });
  }

  unsubscribeFromEntries(ids: readonly string[]): void {
    runInAction(() => {
      for (const id of ids) {
        const entry = this.#entries.get(id);
        if (entry && entry.subscriberCount > 0) entry.subscriberCount -= 1;
      }
    });
  }

  clearUntrackedExpiredEntries(): void {
    runInAction(() => {
      // Runs over the array that #select has built, so deleting from the map doesn't disturb the
      // loop.
      for (const entry of this.#select(false)) if (getTimeToCleanup(entry) === 0) this.#entries.delete(entry.id);
    });
  }

  clear(): void {
    this.#entries.clear();
  }

  #select(isTracked: boolean): PresenceEntry[] {
    // The comparison with 0 binds tighter than the equality, so this reads as (subscriberCount >
    // 0) === isTracked.
    return [...this.#entries.values()].filter(({ subscriberCount }) => subscriberCount > 0 === isTracked);
  }

  #ensure(id: string): PresenceEntry {
    if (!this.#entries.has(id))
      this.#entries.set(id, { id, status: 'UNKNOWN', updatedAt: Date.now(), timeToUpdate: 0, subscriberCount: 0 });
    // Read back from the map, which stores an observable copy of the literal: changes to the
    // literal itself would reach nobody.
    return this.#entries.get(id)!;
  }
}
