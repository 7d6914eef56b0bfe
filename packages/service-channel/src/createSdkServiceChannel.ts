/*
 * Wraps a ServiceChannel for an SDK that can be suspended and that ends. Requests pass a gate that
 * rejects them while the SDK is inactive or once disposing is set. Listeners are attached through
 * the SDK's start hook and drop what arrives while it is inactive. Disposal can begin from the
 * SDK's disposer list or from dispose(), and both share one promise.
 */
import type { Handler } from './Emitter';
import type { JsonRpcPlatform } from './jsonRpc/JsonRpcClient';
import { ServiceChannel } from './ServiceChannel';
import { ServiceChannelError } from './ServiceChannelError';

export type ServiceChannelSdk = {
  /** It runs and is not suspended. */
  isActive(): boolean;
  /** Returns what takes the disposer off the list again. */
  addDisposer(disposer: () => unknown): () => void;
  /** Runs `start` once, when the SDK runs. What that returns is a disposer. Returns the cancellation. */
  onStart(start: () => (() => void) | undefined): () => void;
};

type Listener = { connectionId: string; eventName: string; callback: Handler; off(): void };

export type SdkServiceChannel = ReturnType<typeof createSdkServiceChannel>;

/** A channel that works and reports only while the SDK is active, and ends with it. */
export function createSdkServiceChannel(
  sdk: ServiceChannelSdk,
  eventNames: readonly string[],
  platform?: JsonRpcPlatform,
) {
  const channel = new ServiceChannel(eventNames, platform);
  const listeners = new Set<Listener>();
  let disposing: Promise<void> | undefined;

  // The checks run in an async function, so a refusal reaches the caller as a rejection, whereas
  // on() throws at once. Disposal is checked first and so is the reason given when both apply.
  const whileActive =
    <Given extends unknown[], Result>(run: (...given: Given) => Promise<Result>) =>
    async (...given: Given): Promise<Result> => {
      if (disposing) throw ServiceChannelError.sdkChannelDisposed();
      if (!sdk.isActive()) throw ServiceChannelError.sdkNotRunning();
      return run(...given);
    };

  function on(connectionId: string, eventName: string, callback: Handler): () => void {
    if (disposing) throw ServiceChannelError.sdkChannelDisposed();
    let isOff = false;
    const ends: (() => void)[] = [];
    // Can run repeatedly: splice(0) empties the list before the ends run, so a second call finds
    // nothing left to undo.
    const off = () => {
      isOff = true;
      listeners.delete(listener);
      for (const end of ends.splice(0)) end();
    };
    const listener = { connectionId, eventName, callback, off };
    const cancelStart = sdk.onStart(() => {
      // The start may come long after on(), when the listener has been taken off or the SDK has
      // stopped again.
      if (isOff || !sdk.isActive()) return undefined;
      ends.push(
        channel.on(connectionId, eventName, (payload) => {
          // Asked for each event, because a suspension can follow the start. Events of that time
          // are lost, not queued.
          if (sdk.isActive()) callback(payload);
        }),
      );
      return off;
    });
    ends.push(cancelStart);
    listeners.add(listener);
    // If off() ran while onStart was still at work, it found neither cancelStart nor the set's
    // entry. Running it again removes both.
    if (isOff) off();
    return off;
  }

  async function disposeAll(): Promise<void> {
    // A copy of the list, since each off() deletes from the set. The channel's own disposal starts
    // after the listeners' ends.
    const ends = [...Array.from(listeners, ({ off }) => off), () => channel.dispose()];
    // The async wrapper turns a synchronous throw into a rejection, so one failing end doesn't
    // keep the rest from running.
    const outcomes = await Promise.allSettled(ends.map(async (end) => end()));
    const errors = outcomes.flatMap((outcome): unknown[] => (outcome.status === 'rejected' ? [outcome.reason] : []));
    if (errors.length > 0) throw new AggregateError(errors, 'Failed to dispose SDK service channel');
  }
  const disposeOnce = () => (disposing ??= disposeAll());
  const unregister = sdk.addDisposer(disposeOnce);

  return {
    connect: whileActive(channel.connect.bind(channel)),
    login: whileActive(channel.login.bind(channel)),
    call: whileActive(channel.call.bind(channel)),
    notify: whileActive(channel.notify.bind(channel)),
    subscribe: whileActive(channel.subscribe.bind(channel)),
    unsubscribe: whileActive(channel.unsubscribe.bind(channel)),
    listMethods: whileActive(channel.listMethods.bind(channel)),
    // Neither this nor isConnected passes the gate, so a connection can still be closed while the
    // SDK is suspended.
    disconnect: (connectionId: string) => channel.disconnect(connectionId),
    isConnected: (connectionId: string) => channel.isConnected(connectionId),
    on,
    off(connectionId: string, eventName: string, callback: Handler): void {
      // A callback registered twice for the same event leaves twice. A Set allows deletion during
      // its iteration.
      for (const each of listeners)
        if (each.connectionId === connectionId && each.eventName === eventName && each.callback === callback)
          each.off();
    },
    dispose(): Promise<void> {
      const disposed = disposeOnce();
      unregister();
      return disposed;
    },
  };
}
