import { createDeferred } from '@pelora/framework';
import type { Deferred } from '@pelora/utils';

import type { InvokeDisposer } from './invokeDisposer';

export interface SuspendHook {
  suspend(): unknown;
  resume(): unknown;
  /** Runs at once, after everything else has resumed. */
  commit?(): void;
}

/** What the application itself does around the hooks. */
export interface SuspensionSteps {
  /** Ends pending work and tells what failed at it. */
  drain(): Promise<readonly unknown[]>;
  afterDrain?(): unknown;
  beforeResume?(): unknown;
  beforeOpen?(): void;
}

export interface SuspensionHost {
  getHooks(): Iterable<SuspendHook>;
  invokeDisposer: InvokeDisposer;
  isClosed(): boolean;
  /** Resolves when no clean-up of the application runs any more. */
  waitForCleanup(): Promise<void>;
  getErrors(): readonly unknown[];
  /** Called once everything runs again. */
  onEnd(): void;
}

/**
 * One pause of the application, from the first who asks for it to the last who lets go. It never leaves the application
 * half awake: what can't resume takes the others back into the pause.
 */
export class Suspension {
  readonly leases = new Set<symbol>();
  /** What failed, for the preparation's own report and for the application's last one. */
  errors: unknown[] = [];
  private readonly order: SuspendHook[] = [];
  /** The hooks that are awake, wholly or in part, and shouldn't be. */
  private readonly needsPause = new Set<SuspendHook>();
  private preparation: Deferred<void> = createDeferred();
  private isPreparing = false;
  private isTerminal = false;
  private resuming?: Promise<void>;
  private terminalCleanup?: Promise<unknown>;

  constructor(
    private readonly host: SuspensionHost,
    private readonly steps: SuspensionSteps,
  ) {}

  get prepared(): Promise<void> {
    return this.preparation.promise;
  }

  get isResuming(): boolean {
    return this.resuming !== undefined;
  }

  /** The application ends: nothing resumes any more. */
  markTerminal(): void {
    this.isTerminal = true;
  }

  isOver(): boolean {
    return this.isTerminal || this.host.isClosed();
  }

  start(): void {
    void this.prepare(this.host.getHooks(), this.order);
  }

  retry(): void {
    if (this.isPreparing) return;
    this.preparation = createDeferred();
    this.errors = [];
    void this.prepare([...this.needsPause]);
  }

  resume(): Promise<void> {
    this.resuming ??= this.resumeAll().finally(() => (this.resuming = undefined));
    return this.resuming;
  }

  /** Waits for what is under way, and makes sure of the pause when the application ends within it. */
  async settle(): Promise<void> {
    await this.waitForSteps();
    if (!this.isTerminal) return;
    this.terminalCleanup ??= this.rollBack([...this.needsPause], []);
    await this.terminalCleanup;
  }

  async waitForSteps(): Promise<void> {
    await Promise.allSettled([this.prepared, this.resuming]);
  }

  private async prepare(hooks: Iterable<SuspendHook>, order: SuspendHook[] = []): Promise<void> {
    this.isPreparing = true;
    const pauses: Promise<unknown>[] = [];
    for (const hook of hooks) {
      if (this.isOver()) break;
      order.push(hook);
      pauses.push(this.pause(hook).catch((error: unknown) => this.errors.push(error)));
    }
    await Promise.all([...pauses, this.drain()]);
    await this.host.waitForCleanup();
    try {
      await this.steps.afterDrain?.();
    } catch (error) {
      this.errors.push(error);
    }
    const errors = [...this.errors, ...this.host.getErrors()];
    this.isPreparing = false;
    if (errors.length > 0) this.preparation.reject(new AggregateError(errors, 'Application SDK suspend failed'));
    else this.preparation.resolve();
  }

  private async drain(): Promise<void> {
    try {
      this.errors.push(...(await this.steps.drain()));
    } catch (error) {
      this.errors.push(error);
    }
  }

  private async pause(hook: SuspendHook): Promise<void> {
    this.needsPause.add(hook);
    await this.host.invokeDisposer(() => hook.suspend());
    this.needsPause.delete(hook);
  }

  private async resumeAll(): Promise<void> {
    await Promise.allSettled([this.prepared]);
    const errors: unknown[] = [];
    const record = (error: unknown) => {
      errors.push(error);
      if (this.isOver()) this.errors.push(error);
    };
    const isGoingOn = () => errors.length === 0 && !this.isOver();
    const attempt = async (step: () => unknown) => {
      try {
        await step();
      } catch (error) {
        record(error);
      }
    };

    const resumed = new Set<SuspendHook>();
    for (const hook of this.order.toReversed()) {
      if (this.isOver()) break;
      await attempt(() => this.wake(hook, resumed));
      const hasToSleep = resumed.has(hook) && (this.isOver() || this.needsPause.has(hook));
      if (!hasToSleep) continue;
      await attempt(async () => {
        await this.pause(hook);
        resumed.delete(hook);
      });
    }
    if (isGoingOn()) await attempt(() => this.host.invokeDisposer(() => this.steps.beforeResume?.()));
    if (isGoingOn()) this.commit(resumed, record);
    if (isGoingOn()) {
      this.host.onEnd();
      return;
    }
    await this.rollBack([...resumed], errors);
    if (errors.length > 0) throw new AggregateError(errors, 'Application SDK resume failed');
  }

  private async wake(hook: SuspendHook, resumed: Set<SuspendHook>): Promise<void> {
    if (this.needsPause.has(hook)) await this.pause(hook);
    if (this.isOver()) return;
    resumed.add(hook);
    this.needsPause.add(hook);
    await this.host.invokeDisposer(() => hook.resume());
    this.needsPause.delete(hook);
  }

  private commit(hooks: Iterable<SuspendHook>, record: (error: unknown) => void): void {
    let hasFailed = false;
    const attempt = (step: () => void) => {
      if (this.isOver()) return;
      try {
        step();
      } catch (error) {
        hasFailed = true;
        record(error);
      }
    };
    for (const hook of hooks) attempt(() => hook.commit?.());
    if (!hasFailed) attempt(() => this.steps.beforeOpen?.());
  }

  /** Takes hooks back into the pause, all together. */
  private async rollBack(hooks: readonly SuspendHook[], errors: unknown[]): Promise<void> {
    const record = (error: unknown) => {
      errors.push(error);
      if (this.isOver()) this.errors.push(error);
    };
    await Promise.all(hooks.toReversed().map((hook) => this.pause(hook).catch(record)));
  }
}
