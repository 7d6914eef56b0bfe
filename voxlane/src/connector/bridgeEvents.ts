import type { ConnectorEvents, ManagerEvents } from '../bus/connectorEvents';
import type { EventSet } from '../bus/eventSet';
import type { EventsFacade } from '../bus/eventsFacade';

type AnyEvents = Record<string, unknown>;

/** Tells on `bus` all that the managers tell, each event under its manager's prefix. Their order is that of the keys. */
export function bridgeEvents(
  bus: EventSet<ConnectorEvents>,
  managers: { [Prefix in keyof ManagerEvents]: EventsFacade<ManagerEvents[Prefix]> },
): void {
  // The names belong together by their making, which the types of a loop can't tell.
  const { trigger } = bus as unknown as EventSet<AnyEvents>;
  for (const [prefix, manager] of Object.entries(managers)) {
    const { events } = manager as unknown as EventsFacade<AnyEvents>;
    for (const name of events.names) {
      events.on(name, (payload) => trigger.call(bus, `${prefix}:${name}`, payload));
    }
  }
}
