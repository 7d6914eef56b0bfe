import { errorsOf, type Failure } from './ConstructionRecord';

type Subscription = { callback: () => void; lastSeen: boolean; failure?: Failure };

/** Whether the application holds its constructions back, told to everyone whose work depends on it. */
export class HeldState {
  state: { readonly isHeld: boolean } = Object.freeze({ isHeld: false });
  /** Grows with each change, so that whoever told of an older one can see it. */
  version = 0;
  /** Everything that subscribers ever threw. */
  readonly observerErrors: unknown[] = [];
  private readonly subscriptions = new Set<Subscription>();
  private broadcasts = 0;

  constructor(
    private readonly onChange: () => void,
    private readonly onBroadcastEnd: () => void,
  ) {}

  get isBroadcasting(): boolean {
    return this.broadcasts > 0;
  }

  /** `callback` hears of later changes only. */
  subscribe(callback: () => void): () => void {
    const subscription: Subscription = { callback, lastSeen: this.state.isHeld };
    this.subscriptions.add(subscription);
    this.onChange();
    return () => {
      if (this.subscriptions.delete(subscription)) this.onChange();
    };
  }

  /** Returns what subscribers threw; the state has changed all the same. */
  publish(isHeld: boolean): { version: number; errors: unknown[] } {
    if (this.state.isHeld === isHeld) return { version: this.version, errors: [] };
    this.state = Object.freeze({ isHeld });
    this.version += 1;
    this.onChange();
    const { version } = this;
    return { version, errors: this.broadcast() };
  }

  /** Calls those who have not seen the state yet or failed at it. */
  broadcast(): unknown[] {
    const { version } = this;
    const errors: unknown[] = [];
    this.broadcasts += 1;
    const subscriptions = [...this.subscriptions];
    for (const subscription of subscriptions) {
      // A subscriber changed the state again, and the newer broadcast has reached everyone.
      if (version !== this.version) break;
      const isConcerned = subscription.lastSeen !== this.state.isHeld || subscription.failure;
      if (!isConcerned || !this.subscriptions.has(subscription)) continue;
      subscription.lastSeen = this.state.isHeld;
      try {
        subscription.callback();
        if (version === this.version) subscription.failure = undefined;
      } catch (error) {
        if (version === this.version) subscription.failure = { error };
        this.observerErrors.push(error);
        errors.push(error);
      }
    }
    this.broadcasts -= 1;
    if (!this.isBroadcasting) this.onBroadcastEnd();
    return errors;
  }

  getFailures(): unknown[] {
    return errorsOf([...this.subscriptions]);
  }
}
