/*
 * Merges each polled answer into a map of sources by id and hands the resulting list to a
 * callback. Present sources come first in the order of the answer, and lost ones follow until one
 * shared timer removes them. That timer is set for the earliest removal time, so it is reset after
 * an update or a removal.
 */
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { DesktopSource } from '../../media-devices';

/**
 * `removeAt` is a time on the `performance.now()` clock, set only while the source is missing.
 */
type Entry = { source: DesktopSource; removeAt?: number };
export type UpdateOptions = {
  /** Drops at once what is missing. */
  isForceUpdate: boolean;
  notifyIfUnchanged?: boolean;
};

/** The listed sources. One that is missing from an answer stays for `lostSourceDelay` ms: it may well come back. */
export class DesktopSourcesCollection {
  private entries = new Map<string, Entry>();
  private readonly timer = new TimeoutRequester();

  constructor(
    private readonly lostSourceDelay: number,
    private readonly onChange: (sources: DesktopSource[]) => void,
  ) {}

  update(sources: DesktopSource[], { isForceUpdate, notifyIfUnchanged }: UpdateOptions): void {
    const before = this.entries;
    // A source that returns while marked as lost counts as a newcomer too.
    const hasNewcomer = sources.some(({ id }) => !before.has(id) || before.get(id)?.removeAt !== undefined);
    this.entries = new Map(sources.map((source) => [source.id, { source }]));
    if (!isForceUpdate) {
      const removeAt = performance.now() + this.lostSourceDelay;
      // The spread comes last so that an older `removeAt` wins: with a delay of 10,000, a source
      // first missed at 3000 goes at 13,000, even if the answer at 6000 lacks it too.
      for (const [id, entry] of before) if (!this.entries.has(id)) this.entries.set(id, { removeAt, ...entry });
    }
    this.scheduleRemoval();
    if (hasNewcomer || isForceUpdate || notifyIfUnchanged) this.publish();
  }

  clear(): void {
    this.entries.clear();
    this.timer.cancelRequest();
  }

  private scheduleRemoval(): void {
    this.timer.cancelRequest();
    // With no lost entry, or no entries, the minimum is Infinity and no timer is set.
    const next = Math.min(...[...this.entries.values()].map(({ removeAt = Infinity }) => removeAt));
    if (next !== Infinity) this.timer.request(() => this.removeLost(), Math.max(0, next - performance.now()));
  }

  private removeLost(): void {
    const now = performance.now();
    for (const [id, { removeAt = Infinity }] of this.entries) if (removeAt <= now) this.entries.delete(id);
    this.scheduleRemoval();
    this.publish();
  }

  private publish(): void {
    this.onChange([...this.entries.values()].map(({ source }) => source));
  }
}
