export type NetworkEventsHandlers = { onChange: () => void; onOnline: () => void; onOffline: () => void };

/** Where the news of the network come from. */
export interface NetworkEventsSubscriber {
  subscribe(handlers: NetworkEventsHandlers): void;
  unsubscribe(): void;
}

type References = { windowRef?: EventTarget; navigatorRef?: { connection?: EventTarget } };

/** The browser's own news of the network; nothing where there is no window. */
export function createNetworkEventsSubscriber({
  windowRef = (globalThis as { window?: EventTarget }).window,
  navigatorRef = globalThis.navigator as References['navigatorRef'],
}: References = {}): NetworkEventsSubscriber | undefined {
  if (!windowRef) return undefined;
  let subscription: AbortController | undefined;
  return {
    subscribe({ onChange, onOnline, onOffline }) {
      subscription?.abort();
      subscription = new AbortController();
      const { signal } = subscription;
      windowRef.addEventListener('online', onOnline, { signal });
      windowRef.addEventListener('offline', onOffline, { signal });
      navigatorRef?.connection?.addEventListener('change', onChange, { signal });
    },
    unsubscribe() {
      subscription?.abort();
      subscription = undefined;
    },
  };
}
