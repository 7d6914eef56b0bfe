/*
 * Holds the network status and connection type in a model, fed by browser events while an
 * observation runs or directly through the exposed setters. One observation can exist at a time,
 * and an abort signal removes its listeners together. Separately, pingServer repeats a request
 * until it succeeds, runs out of attempts or is cancelled. Destroying the object ends pings and
 * listeners before the model they write to.
 */
import { createCancelError } from '@pelora/async';
import { destroy, types } from 'mobx-state-tree';

import type { EffectiveConnectionType, NetInfoModule, NetworkSource } from '../../application/facade/variantModules';
import { createReadOnlyView } from '../../stores/createReadOnlyView';

/**
 * Three attempts have two pauses between them, so a ping that fails at once each time is given up
 * after 2 × 650 = 1300 ms.
 */
const NET_INFO_PING_ATTEMPTS = 3;
const NET_INFO_PING_INTERVAL_MS = 650;

const NetInfoModel = types
  .model('NetInfo', {
    effectiveType: types.optional(types.enumeration(['', 'slow-2g', '2g', '3g', '4g']), ''),
    status: types.optional(types.enumeration(['OFFLINE', 'CONNECTING', 'ONLINE']), 'ONLINE'),
  })
  .views((self) => ({
    // The substring test also covers 'slow-2g'. The empty type matches none of these three views.
    get is2g() {
      return self.effectiveType.includes('2g');
    },
    get is3g() {
      return self.effectiveType.includes('3g');
    },
    get is4g() {
      return self.effectiveType.includes('4g');
    },
    get isOffline() {
      return self.status === 'OFFLINE';
    },
    get isConnecting() {
      return self.status === 'CONNECTING';
    },
    get isOnline() {
      return self.status === 'ONLINE';
    },
  }))
  .actions((self) => ({
    setType: (type: EffectiveConnectionType) => void (self.effectiveType = type),
    setOffline: () => void (self.status = 'OFFLINE'),
    setConnecting: () => void (self.status = 'CONNECTING'),
    setOnline: () => void (self.status = 'ONLINE'),
  }));

export function createNetworkSource(): NetworkSource {
  // The cast allows for browsers that have the connection under a prefixed name or not at all;
  // `connection` is then undefined and the type is not followed.
  const { connection, mozConnection, webkitConnection } = navigator as Partial<
    Record<'connection' | 'mozConnection' | 'webkitConnection', NetworkSource['connection']>
  >;
  return {
    events: window,
    isOnline: () => navigator.onLine,
    connection: connection ?? mozConnection ?? webkitConnection,
  };
}

/** Whether the browser is online, and how fast. */
export class NetInfo implements NetInfoModule {
  /**
   * Field initialisers run from top to bottom, so the model has to stay above the view and the
   * setters taken from it.
   */
  readonly #model = NetInfoModel.create();
  /**
   * The cancel functions of pings under way. Being in this set is what allows a ping to schedule
   * another attempt.
   */
  readonly #pings = new Set<() => void>();
  #observation: AbortController | undefined;
  #isDestroyed = false;

  readonly state = createReadOnlyView<NetInfoModule['state']>(this.#model);
  readonly setType = this.#model.setType;
  readonly setOnline = this.#model.setOnline;
  readonly setOffline = this.#model.setOffline;
  readonly setConnecting = this.#model.setConnecting;

  observe(
    { events, isOnline, connection }: NetworkSource,
    onError: (error: unknown) => void,
    onReady: () => void,
  ): () => void {
    if (this.#isDestroyed || this.#observation) throw new Error('NetInfo is unavailable or already connected');
    const observation = new AbortController();
    this.#observation = observation;
    // Reads once before listening, so the state is right from the start and not only after the
    // first event.
    const follow = (target: EventTarget, types: string[], read: () => void) => {
      read();
      for (const type of types) target.addEventListener(type, read, { signal: observation.signal });
    };
    try {
      follow(events, ['online', 'offline'], () => (isOnline() ? this.setOnline() : this.setOffline()));
      onReady();
      // onReady may have destroyed this object, and with it the model; the type must not be set
      // then.
      if (connection && !observation.signal.aborted)
        follow(connection, ['change'], () => this.setType(connection.effectiveType));
    } catch (error) {
      observation.abort();
      onError(error);
    }
    return () => {
      observation.abort();
      // A stop function called late must not release an observation that was started after its
      // own.
      if (this.#observation === observation) this.#observation = undefined;
    };
  }

  pingServer(request: () => unknown): Promise<true> {
    if (this.#isDestroyed) return Promise.reject(new Error('NetInfo has been destroyed'));
    return new Promise((resolve, reject) => {
      let timer: ReturnType<typeof setTimeout> | undefined;
      const fail = (reason: unknown) => {
        clearTimeout(timer);
        this.#pings.delete(cancel);
        reject(reason);
      };
      const cancel = () => fail(createCancelError('NetInfo'));
      const attempt = async (count: number) => {
        try {
          await request();
          this.#pings.delete(cancel);
          resolve(true);
        } catch {
          // Attempts 1 and 2 schedule the next one, the third rejects. If cancel ran while the
          // request was pending, the ping has left the set and no timer is set.
          if (count === NET_INFO_PING_ATTEMPTS) fail(new Error(`call limit (${count}) is reached`));
          else if (this.#pings.has(cancel))
            timer = setTimeout(() => void attempt(count + 1), NET_INFO_PING_INTERVAL_MS);
        }
      };
      this.#pings.add(cancel);
      void attempt(1);
    });
  }

  cancelPings(): void {
    // Each cancel deletes itself from the set during the loop, which Set iteration allows.
    for (const cancel of this.#pings) cancel();
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    // Set first, so that nothing new can begin while the rest is taken down.
    this.#isDestroyed = true;
    this.cancelPings();
    this.#observation?.abort();
    destroy(this.#model);
  }
}
