/*
 * Runs the repeated work on the presence cache: one poller requests statuses, the other removes
 * old entries. The base class watches a condition on the cache; when it becomes true it ticks at
 * once, then sets a timer after each finished tick, and when it becomes false it cancels. The
 * subclasses supply the condition, the work and the delay, and the delay is worked out anew after
 * every tick.
 */
import { createDebugLogger } from '@pelora/features';
import { hasAborted } from '@pelora/fetch-json';
import { TimeoutRequester } from '@pelora/timeout-requester';
import { reaction } from 'mobx';

import { createSingleFlightRunner } from '../../shared';
import type { PresenceApi } from '../sync/serverPort';
import type { PresenceCache } from './PresenceCache';

/** After a failure, and where the server doesn't say how long its answer holds. In ms. */
const FALLBACK_DELAY = 20_000;
/** A timer takes a longer one for none. */
const LONGEST_DELAY = 2 ** 31 - 1;

const debug = createDebugLogger('StatusSynchronization');

/** Ticks for as long as there is something to do. */
abstract class StatusSynchronizationPollerBase {
  readonly #timer = new TimeoutRequester();
  #stopWatching: (() => void) | undefined;
  /**
   * Counts cancellations, so that a tick can tell whether it still belongs to the current run.
   */
  #run = 0;

  protected abstract hasReadyToStart(): boolean;
  protected abstract getDelay(): number;
  protected abstract runTick(): Promise<void> | void;
  protected onCancel(): void {}

  /**
   * Separate from the constructor, because the condition reads the cache, which a subclass has
   * only after super() has returned.
   */
  start(): this {
    this.#stopWatching = reaction(
      () => this.hasReadyToStart(),
      (isReady) => (isReady ? void this.#tick() : this.#cancel()),
      { fireImmediately: true },
    );
    return this;
  }

  destroy(): void {
    this.#stopWatching?.();
    this.#cancel();
  }

  #cancel(): void {
    this.#run += 1;
    this.#timer.cancelRequest();
    this.onCancel();
  }

  async #tick(): Promise<void> {
    const run = this.#run;
    await this.runTick();
    // A tick that was cancelled while it waited must not set a timer, or two chains would run
    // after a restart. The delay may be Infinity when the cache has no matching entry, hence the
    // limit.
    if (run === this.#run) this.#timer.request(() => void this.#tick(), Math.min(this.getDelay(), LONGEST_DELAY));
  }
}

/** Asks for the subscribed numbers whose status is unknown or stale. */
export class StatusPoller extends StatusSynchronizationPollerBase {
  readonly #runner = createSingleFlightRunner((numbers: string[]) => this.serverApi.getStatusesContacts({ numbers }));
  #hasFailed = false;

  constructor(
    private readonly cache: PresenceCache,
    private readonly serverApi: PresenceApi,
  ) {
    super();
  }

  protected hasReadyToStart() {
    return this.cache.isTrackedEntries;
  }

  protected getDelay() {
    // After a failure the cached times say nothing about the pause, because stale entries would
    // give 0 and the request would be repeated at once.
    return this.#hasFailed ? FALLBACK_DELAY : this.cache.getMinTrackedEntryTtl();
  }

  protected async runTick() {
    this.#hasFailed = false;
    const numbers = this.cache.trackedStaleForUpdateIds;
    // Nothing is stale, so no request is made and the base class waits for the next expiry.
    if (numbers.length === 0) return;
    try {
      const { list, timeToLeave } = await this.#runner.run(numbers);
      // Zero, negative, NaN and infinite times are all replaced by 20,000 ms; 60,000 stays as it
      // is.
      const timeToUpdate = Number.isFinite(timeToLeave) && timeToLeave > 0 ? timeToLeave : FALLBACK_DELAY;
      this.cache.fill(list.map(({ number, status }) => ({ id: number, status, timeToUpdate })));
    } catch (error) {
      // An abort is not a failure, so it is neither logged nor followed by the fallback pause.
      if (hasAborted(error)) return;
      this.#hasFailed = true;
      debug('failed to request entries in status synchronization poller - error:', error);
    }
  }

  protected override onCancel() {
    this.#runner.stop();
  }
}

/** Drops the numbers that nobody has watched for a while. */
export class CleanupPoller extends StatusSynchronizationPollerBase {
  constructor(private readonly cache: PresenceCache) {
    super();
  }

  protected hasReadyToStart() {
    return this.cache.isUntrackedEntries;
  }

  protected getDelay() {
    // The first tick often finds nothing to remove. An answer of time 0 that holds for 60,000 ms
    // and loses its last subscriber at once leads to a wait of 100,000 ms.
    return this.cache.getMinUntrackedEntryTtl();
  }

  protected runTick() {
    this.cache.clearUntrackedExpiredEntries();
  }
}
