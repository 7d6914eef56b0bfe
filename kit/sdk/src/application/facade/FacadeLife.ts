import type { ApplicationSdk } from '../createApplicationSdk';
import type { KernelKeyboard, SetKeyHandler } from './ports';

type SubscribeTo<Parameters extends unknown[]> = (listener: (...parameters: Parameters) => void) => () => void;

/**
 * Says what may happen now, and silences what belongs to an earlier time: each pause and the end begin a new generation,
 * and callbacks of an older one do nothing.
 */
export class FacadeLife {
  private isClosed = false;
  private isPaused = false;
  private isCommitting = false;
  private generation = 0;
  /** Calls that came a moment too early, at most one of each subscription. */
  private readonly deferredCalls = new Map<symbol, () => void>();

  constructor(private readonly state: Pick<ApplicationSdk['state'], 'phase' | 'isSuspended'>) {}

  isAlive = (): boolean => !this.isClosed && (this.state.phase === 'starting' || this.state.phase === 'running');
  isActive = (): boolean => this.isAlive() && !this.isPaused && !this.state.isSuspended;
  /** Whether ports may reach the stores: also while the application comes back from a pause. */
  canAttach = (): boolean => this.isAlive() && (!this.isPaused || this.isCommitting);
  isRunning = (): boolean => this.state.phase === 'running' && this.isActive();

  assertRunning(): void {
    if (!this.isRunning()) throw new Error('Application SDK is not running');
  }

  close(): void {
    this.isClosed = true;
    this.startGeneration();
  }

  pause(): void {
    this.isPaused = true;
    this.startGeneration();
  }

  /** Runs the steps that end a pause. It goes on as long as one of them fails. */
  commit(steps: () => void): void {
    this.isCommitting = true;
    try {
      steps();
      this.isPaused = false;
    } finally {
      this.isCommitting = false;
    }
  }

  takeDeferredCalls(): (() => void)[] {
    const calls = [...this.deferredCalls.values()];
    this.deferredCalls.clear();
    return calls;
  }

  /** With `isDeferring`, the last call that comes while a pause ends is made up for afterwards. */
  guardSubscription<Parameters extends unknown[]>(
    subscribe: SubscribeTo<Parameters>,
    { isDeferring = false } = {},
  ): SubscribeTo<Parameters> {
    return (listener) => {
      const { generation } = this;
      const key = Symbol('subscription');
      const forward = (parameters: Parameters) => {
        if (generation === this.generation && this.isActive()) listener(...parameters);
      };
      const unsubscribe: unknown = subscribe((...parameters) => {
        const isEarly = generation === this.generation && this.isCommitting;
        if (isEarly && isDeferring) this.deferredCalls.set(key, () => forward(parameters));
        else forward(parameters);
      });
      if (typeof unsubscribe !== 'function') {
        throw new TypeError('Application state subscription must return a disposer');
      }
      return () => {
        this.deferredCalls.delete(key);
        (unsubscribe as () => void)();
      };
    };
  }

  /** The same keyboard, on which handlers of an older generation do nothing. */
  guardKeyboard(keyboard: KernelKeyboard): KernelKeyboard {
    const guard =
      (name: keyof KernelKeyboard): SetKeyHandler =>
      (handler, options) => {
        const { generation } = this;
        const guarded = (event: KeyboardEvent) => {
          if (generation === this.generation && this.isActive()) handler(event);
        };
        return keyboard[name](guarded, options);
      };
    return {
      setEscapeNextAction: guard('setEscapeNextAction'),
      setKeyAltFUpNextAction: guard('setKeyAltFUpNextAction'),
      setKeyAltHUpNextAction: guard('setKeyAltHUpNextAction'),
    };
  }

  private startGeneration(): void {
    this.generation += 1;
    this.deferredCalls.clear();
  }
}
