import {
  createActor,
  type Actor,
  type AnyMachineSnapshot,
  type AnyStateMachine,
  type ContextFrom,
  type EventFrom,
  type EventObject,
  type SnapshotFrom,
  type StateValueFrom,
} from 'xstate';

/** Where a machine stands. */
export type MachineState<Value, Context> = { readonly value: Value; readonly context: Context };

type Subscription = { unsubscribe(): void };

/**
 * Host of a machine that is declared as data: it runs from the start until `stop`. Derived classes add questions and
 * commands in the words of their subject, and send through `offer`.
 *
 * What a machine's action throws ends the machine for good, so an action that calls out catches.
 */
export class BaseStateMachine<Machine extends AnyStateMachine> {
  private readonly actor: Actor<Machine>;
  private readonly stateListeners = new Set<(state: StateValueFrom<Machine>) => void>();
  private readonly subscriptions = new Set<() => void>();

  constructor(machine: Machine) {
    this.actor = createActor(machine);
    this.actor.start();
    this.subscribe(({ value }) => {
      for (const listener of Array.from(this.stateListeners)) listener(value);
    });
  }

  get state(): StateValueFrom<Machine> {
    return (this.getSnapshot() as AnyMachineSnapshot).value as StateValueFrom<Machine>;
  }

  get context(): ContextFrom<Machine> {
    return (this.getSnapshot() as AnyMachineSnapshot).context as ContextFrom<Machine>;
  }

  getSnapshot(): SnapshotFrom<Machine> {
    return this.actor.getSnapshot();
  }

  /** Hands the event on unchecked. */
  send(event: EventFrom<Machine>): void {
    this.actor.send(event);
  }

  /** Sends the event if the current state can take it; otherwise only tells so. */
  protected offer(event: EventFrom<Machine>, logRefusal?: (message: string) => void): void {
    if ((this.getSnapshot() as AnyMachineSnapshot).can(event)) {
      this.actor.send(event);
      return;
    }
    const { type } = event as EventObject;
    logRefusal?.(`Invalid transition: ${type} from ${this.state}. Event cannot be processed in current state.`);
  }

  /** The listener hears of every new snapshot, also when only the context has changed. */
  subscribe(listener: (snapshot: SnapshotFrom<Machine>) => void): Subscription {
    const subscription = this.actor.subscribe(listener);
    this.addSubscription(subscription);
    return subscription;
  }

  /** Like `subscribe`, with the state alone. Returns what removes the listener. */
  onStateChange(listener: (state: StateValueFrom<Machine>) => void): () => void {
    this.stateListeners.add(listener);
    return () => this.stateListeners.delete(listener);
  }

  /** Hands over what has to end with the machine. */
  addSubscription(subscription: Subscription | (() => void)): void {
    this.subscriptions.add(typeof subscription === 'function' ? subscription : () => subscription.unsubscribe());
  }

  stop(): void {
    this.stateListeners.clear();
    for (const unsubscribe of this.subscriptions) unsubscribe();
    this.subscriptions.clear();
    this.actor.stop();
  }
}
