export type EventName<Events> = keyof Events & string;

/** Events without a payload are triggered with their name alone. */
type PayloadArguments<Payload> = undefined extends Payload ? [payload?: Payload] : [payload: Payload];

/** What can be listened to. `Events` maps each name to its payload. */
export interface EventSource<Events> {
  /** Returns what removes the listener. */
  on<Name extends EventName<Events>>(name: Name, listener: (payload: Events[Name]) => void): () => void;
  once<Name extends EventName<Events>>(name: Name, listener: (payload: Events[Name]) => void): () => void;
  /** Listens to several names at once. */
  onRace<Name extends EventName<Events>>(
    names: readonly Name[],
    listener: (payload: Events[NoInfer<Name>], name: NoInfer<Name>) => void,
  ): () => void;
  /** The first of the names to come ends the listening to all of them. */
  onceRace<Name extends EventName<Events>>(
    names: readonly Name[],
    listener: (payload: Events[NoInfer<Name>], name: NoInfer<Name>) => void,
  ): () => void;
  /** The payload of the next event of that name. */
  wait<Name extends EventName<Events>>(name: Name): Promise<Events[Name]>;
  off<Name extends EventName<Events>>(name: Name, listener: (payload: Events[Name]) => void): void;
}

type Subscription = { listener: unknown; run: (payload: never) => void; isRemoved: boolean };

/**
 * Events of a fixed list of names. Listeners run at once and in the order in which they subscribed. During an event,
 * one that was removed is not called any more, and one that was added is not called yet. What a listener throws reaches
 * whoever triggered the event, and the later listeners don't hear of it.
 */
export class EventSet<Events> implements EventSource<Events> {
  private readonly subscriptions: ReadonlyMap<string, Set<Subscription>>;

  constructor(readonly names: readonly EventName<Events>[]) {
    const repeated = names.filter((name, index) => names.indexOf(name) !== index);
    if (repeated.length > 0) throw new Error(`Event names must be unique: ${repeated.join(', ')}`);
    this.subscriptions = new Map(names.map((name) => [name, new Set<Subscription>()]));
  }

  trigger<Name extends EventName<Events>>(name: Name, ...[payload]: PayloadArguments<Events[Name]>): void {
    for (const subscription of Array.from(this.find(name))) {
      if (!subscription.isRemoved) subscription.run(payload as never);
    }
  }

  on<Name extends EventName<Events>>(name: Name, listener: (payload: Events[Name]) => void): () => void {
    return this.add(name, listener, listener);
  }

  once<Name extends EventName<Events>>(name: Name, listener: (payload: Events[Name]) => void): () => void {
    const remove = this.add(name, listener, (payload: Events[Name]) => {
      remove();
      listener(payload);
    });
    return remove;
  }

  onRace<Name extends EventName<Events>>(
    names: readonly Name[],
    listener: (payload: Events[NoInfer<Name>], name: NoInfer<Name>) => void,
  ): () => void {
    const removers = names.map((name) => this.add(name, listener, (payload: Events[Name]) => listener(payload, name)));
    return () => {
      for (const remove of removers) remove();
    };
  }

  onceRace<Name extends EventName<Events>>(
    names: readonly Name[],
    listener: (payload: Events[NoInfer<Name>], name: NoInfer<Name>) => void,
  ): () => void {
    const remove = this.onRace(names, (payload: Events[Name], name: Name) => {
      remove();
      listener(payload, name);
    });
    return remove;
  }

  wait<Name extends EventName<Events>>(name: Name): Promise<Events[Name]> {
    return new Promise((resolve) => {
      this.once(name, resolve);
    });
  }

  off<Name extends EventName<Events>>(name: Name, listener: (payload: Events[Name]) => void): void {
    const subscriptions = this.find(name);
    for (const subscription of subscriptions) {
      if (subscription.listener === listener) remove(subscriptions, subscription);
    }
  }

  offAll(): void {
    for (const subscriptions of this.subscriptions.values()) {
      for (const subscription of subscriptions) remove(subscriptions, subscription);
    }
  }

  private add(name: string, listener: unknown, run: (payload: never) => void): () => void {
    const subscriptions = this.find(name);
    const subscription = { listener, run, isRemoved: false };
    subscriptions.add(subscription);
    return () => remove(subscriptions, subscription);
  }

  private find(name: string): Set<Subscription> {
    const subscriptions = this.subscriptions.get(name);
    if (!subscriptions) throw new Error(`Event ${name} not supported`);
    return subscriptions;
  }
}

function remove(subscriptions: Set<Subscription>, subscription: Subscription): void {
  subscription.isRemoved = true;
  subscriptions.delete(subscription);
}
