import type { EventSet, EventSource } from './eventSet';

/**
 * Base of the connector's managers: the events of a manager are listened to on the manager itself. Managers that are
 * given one event set share its events and listeners.
 */
export class EventsFacade<Events> implements EventSource<Events> {
  readonly on: EventSource<Events>['on'];
  readonly once: EventSource<Events>['once'];
  readonly onRace: EventSource<Events>['onRace'];
  readonly onceRace: EventSource<Events>['onceRace'];
  readonly wait: EventSource<Events>['wait'];
  readonly off: EventSource<Events>['off'];

  constructor(readonly events: EventSet<Events>) {
    this.on = events.on.bind(events);
    this.once = events.once.bind(events);
    this.onRace = events.onRace.bind(events);
    this.onceRace = events.onceRace.bind(events);
    this.wait = events.wait.bind(events);
    this.off = events.off.bind(events);
  }
}
