/*
 * Tells subscribers the presence of the numbers they name, and hides from them how it is fetched.
 * A subscription marks its numbers in the cache, which wakes the status poller; the answers change
 * the cache, and a reaction for each subscription passes them on. The cleanup poller works on the
 * same cache and drops what is no longer watched.
 */
import { compareStructural, reaction, runInAction } from 'mobx';

import type { PresenceApi } from '../sync/serverPort';
import { CleanupPoller, StatusPoller } from './pollers';
import { type KnownPresence, PresenceCache } from './PresenceCache';

type Options = {
  serverApi: PresenceApi;
  /** Observable. Another server ends every subscription. */
  getServerUrl: () => string | undefined;
};

/** Keeps the presence of the numbers that screens show, with one request for all of them. */
export class StatusSynchronization {
  readonly #cache = new PresenceCache();
  readonly #subscriptions = new Set<() => void>();
  readonly #pollers: { destroy(): void }[];
  readonly #stopWatchingServer: () => void;
  #isDestroyed = false;

  constructor({ serverApi, getServerUrl }: Options) {
    this.#pollers = [new StatusPoller(this.#cache, serverApi).start(), new CleanupPoller(this.#cache).start()];
    this.#stopWatchingServer = reaction(getServerUrl, () => this.reset());
  }

  /** Tells the statuses that are known, at once and after each change. Returns the end of the subscription. */
  onChangeStatuses = (numbers: readonly string[], callback: (statuses: KnownPresence[]) => void): (() => void) => {
    if (this.#isDestroyed) throw new Error('StatusSynchronization has been destroyed');
    // A number given twice counts once, for the subscription and for its end alike.
    const ids = [...new Set(numbers)];
    this.#cache.subscribeToEntries(ids);
    // Immediate firing means the callback may run before the function has returned its end. The
    // structural comparison is needed as getEntries builds a new array every time.
    const stopTelling = reaction(
      () => this.#cache.getEntries(ids),
      (statuses) => {
        if (statuses.length > 0) callback(statuses);
      },
      { fireImmediately: true, equals: compareStructural },
    );
    const unsubscribe = () => {
      // Makes the end work once. After a reset, a late call can't lower the count of a newer
      // subscription to the same number.
      if (!this.#subscriptions.delete(unsubscribe)) return;
      stopTelling();
      this.#cache.unsubscribeFromEntries(ids);
    };
    this.#subscriptions.add(unsubscribe);
    return unsubscribe;
  };

  reset(): void {
    // One action, so the pollers react to the final state. Subscriptions end before the cache is
    // cleared.
    runInAction(() => {
      for (const unsubscribe of this.#subscriptions) unsubscribe();
      this.#cache.clear();
    });
  }

  destroy(): void {
    // Set first, so that no subscription can begin during the teardown.
    this.#isDestroyed = true;
    this.#stopWatchingServer();
    for (const poller of this.#pollers.splice(0)) poller.destroy();
    this.reset();
  }
}

export const createStatusSynchronization = (options: Options) => new StatusSynchronization(options);
