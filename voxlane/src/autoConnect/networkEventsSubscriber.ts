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
  let listeners: [source: EventTarget | undefined, name: string, listener: () => void][] = [];
  // One by one: Node.js may forget a common signal for all listeners of a target but the last.
  const unsubscribe = () => {
    for (const [source, name, listener] of listeners.splice(0)) source?.removeEventListener(name, listener);
  };
  return {
    subscribe({ onChange, onOnline, onOffline }) {
      unsubscribe();
      listeners = [
        [windowRef, 'online', onOnline],
        [windowRef, 'offline', onOffline],
        [navigatorRef?.connection, 'change', onChange],
      ];
      for (const [source, name, listener] of listeners) source?.addEventListener(name, listener);
    },
    unsubscribe,
  };
}
