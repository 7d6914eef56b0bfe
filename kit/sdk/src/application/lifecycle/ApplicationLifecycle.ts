/*
 * Keeps the callbacks that the application runs when it starts, pauses, resumes and ends, and
 * collects what fails in them. Registration fills sets, and the methods that run a phase take
 * entries out before calling them, so that one registration isn't run twice by accident. A pause
 * is delegated to one shared `Suspension`, which each holder keeps alive through a lease of its
 * own. Disposers run without being awaited one by one; their promises gather in `cleanups`, which
 * `dispose` waits for before it returns the errors.
 */
import { observable, runInAction } from 'mobx';

import type { InvokeDisposer } from './invokeDisposer';
import { Suspension, type SuspendHook, type SuspensionSteps } from './Suspension';

/**
 * The class doesn't sequence the two groups itself: `runShutdown` handles one per call, and its
 * caller decides when the `last` ones follow.
 */
export type ShutdownOrder = 'ordinary' | 'last';
type ShutdownCallback = { run: (reason: string) => unknown; order: ShutdownOrder };
type StartCallback = { run: () => void | (() => void); end?: () => void };

export interface SuspensionHandle {
  /** Resolves when everything pauses and is saved. */
  readonly prepared: Promise<void>;
  retryPreparation(): Promise<void>;
  /** The application runs again when everyone who suspended it has called this. */
  resume(): Promise<void>;
}

export interface LifecycleConditions {
  /** Starting or running. */
  isLive(): boolean;
  /** Shutting down, or past it. */
  isClosed(): boolean;
}

/** Everything that takes part in the application's life, and the order in which it starts, pauses and ends. */
export class ApplicationLifecycle {
  private hasStarted = false;
  private readonly startCallbacks = new Set<StartCallback>();
  private readonly disposers = new Set<() => unknown>();
  private readonly shutdownCallbacks = new Set<ShutdownCallback>();
  private readonly syncShutdownCallbacks = new Set<() => unknown>();
  private readonly suspendHooks = new Set<SuspendHook>();
  private readonly cleanups = new Set<Promise<void>>();
  /** Never emptied: a failure in the background shows in every later report. */
  private readonly errors: unknown[] = [];
  /**
   * Observable, so that whatever reads `isSuspended` in a MobX reaction follows the pause.
   */
  private readonly paused = observable.box(false);
  private suspension?: Suspension;

  constructor(
    private readonly conditions: LifecycleConditions,
    private readonly invokeDisposer: InvokeDisposer,
  ) {}

  get isSuspended(): boolean {
    return this.paused.get();
  }

  getErrors(): readonly unknown[] {
    return [...this.errors];
  }

  reportError(error: unknown): void {
    this.errors.push(error);
  }

  onStart(run: StartCallback['run']): () => void {
    this.assertOpen();
    const callback: StartCallback = { run };
    // Who comes after the start runs at once; before it, the callback waits in the set for
    // `start`.
    if (this.hasStarted && this.conditions.isLive()) this.runStartCallback(callback);
    else this.startCallbacks.add(callback);
    return () => {
      this.startCallbacks.delete(callback);
      // `end` comes from `own`, so this call and `dispose` together run it once at most.
      callback.end?.();
    };
  }

  own(disposer: () => unknown): () => void {
    const run = () => {
      // The delete doubles as the once-only check: a second call finds nothing to remove and does
      // nothing.
      if (this.disposers.delete(run)) this.runDisposer(disposer);
    };
    this.disposers.add(run);
    // A disposer that arrives after closing would be missed by a `dispose` already past its loop,
    // so it runs right away.
    if (this.conditions.isClosed()) run();
    return run;
  }

  onShutdown(run: ShutdownCallback['run'], { order = 'ordinary' }: { order?: ShutdownOrder } = {}): () => void {
    this.assertNotClosed();
    // A new object for each registration, so the same function registered twice runs twice and is
    // removed separately.
    const callback = { run, order };
    this.shutdownCallbacks.add(callback);
    return () => this.shutdownCallbacks.delete(callback);
  }

  onShutdownSync(callback: () => unknown): () => void {
    this.assertNotClosed();
    const run = () => callback();
    this.syncShutdownCallbacks.add(run);
    return () => this.syncShutdownCallbacks.delete(run);
  }

  onSuspend({ suspend, resume, commit }: SuspendHook): () => void {
    this.assertOpen();
    // The functions are taken off the given object, so a hook can't rely on `this` for anything
    // beyond these three.
    const hook = { suspend, resume, commit };
    this.suspendHooks.add(hook);
    // Counts for the next pause. A hook that already went to sleep in the present one is still
    // woken, since `Suspension` keeps its own list.
    return () => this.suspendHooks.delete(hook);
  }

  start(): void {
    this.hasStarted = true;
    for (const callback of this.startCallbacks) {
      // Removed before it runs: if it throws, `start` stops here and the callbacks behind it
      // remain registered.
      this.startCallbacks.delete(callback);
      if (!this.conditions.isClosed()) this.runStartCallback(callback);
    }
  }

  suspend(steps: SuspensionSteps): SuspensionHandle {
    if (this.conditions.isClosed() || !this.conditions.isLive()) throw new Error('Application SDK is not running');
    if (this.suspension?.isResuming) throw new Error('Application SDK resume is in progress');
    const isFirst = !this.suspension;
    // Later holders join the pause under way, and the `steps` they pass are ignored.
    const suspension = (this.suspension ??= this.createSuspension(steps));
    // The lease has to exist before the hooks run. Otherwise a hook that suspends and resumes by
    // itself would bring the count to zero and end the pause.
    const handle = this.createHandle(suspension);
    if (isFirst) {
      runInAction(() => this.paused.set(true));
      suspension.start();
    }
    return handle;
  }

  async settleSuspension(): Promise<void> {
    await this.suspension?.settle();
  }

  runShutdownSync(): void {
    // Comes first, so that a resume under way wakes no further hooks.
    this.suspension?.markTerminal();
    const callbacks = [...this.syncShutdownCallbacks];
    this.syncShutdownCallbacks.clear();
    for (const callback of callbacks) this.runDisposer(callback);
  }

  /**
   * Runs the callbacks one after another and returns what failed. With `keepFailed` the failed ones stay for the next
   * attempt.
   */
  async runShutdown(reason: string, order: ShutdownOrder, keepFailed: boolean): Promise<unknown[]> {
    const errors: unknown[] = [];
    // A copy, since a failed callback returns to the end of the list.
    const callbacks = [...this.shutdownCallbacks];
    for (const callback of callbacks) {
      // An entry of the other order stays registered. The delete fails for one that was withdrawn
      // while an earlier callback ran, and that one is skipped.
      if (callback.order !== order || !this.shutdownCallbacks.delete(callback)) continue;
      try {
        await this.invokeDisposer(() => callback.run(reason));
      } catch (error) {
        errors.push(error);
        // With A and B registered and A failing, the set goes from A, B to B, A and then to A
        // alone, so the next attempt calls only A. Such a failure goes to the caller and not yet
        // into `errors`.
        if (keepFailed) this.shutdownCallbacks.add(callback);
        else this.errors.push(error);
      }
    }
    return errors;
  }

  /** Ends everything that is still registered, and returns every failure there ever was. */
  async dispose(): Promise<readonly unknown[]> {
    const { suspension } = this;
    if (suspension) {
      suspension.markTerminal();
      await suspension.settle();
      // The suspension keeps its failures to itself until now; without this they would be lost
      // with it.
      this.errors.push(...suspension.errors);
      this.suspension = undefined;
    }
    for (const callbacks of [
      this.suspendHooks,
      this.startCallbacks,
      this.shutdownCallbacks,
      this.syncShutdownCallbacks,
    ]) {
      callbacks.clear();
    }
    // Each call removes its own entry, which a Set allows during iteration. All are started in
    // order of registration without waiting for one another.
    for (const dispose of this.disposers) dispose();
    await this.waitForCleanup();
    return this.getErrors();
  }

  private async waitForCleanup(): Promise<void> {
    // A loop, since a clean-up may start another one while this waits. The promises don't reject,
    // because `collectFailure` catches.
    while (this.cleanups.size > 0) await Promise.all(this.cleanups);
  }

  private assertNotClosed(): void {
    if (this.conditions.isClosed()) throw new Error('Application SDK is closed');
  }

  private assertOpen(): void {
    if (this.conditions.isClosed() || this.isSuspended) throw new Error('Application SDK is closed or suspended');
  }

  private runStartCallback(callback: StartCallback): void {
    const end = callback.run();
    if (typeof end === 'function') callback.end = this.own(end);
  }

  private runDisposer(disposer: () => unknown): void {
    // `finally` calls back later, when `cleanup` has been assigned, so the reference to itself is
    // sound.
    const cleanup = this.collectFailure(disposer).finally(() => this.cleanups.delete(cleanup));
    this.cleanups.add(cleanup);
  }

  private async collectFailure(disposer: () => unknown): Promise<void> {
    try {
      await this.invokeDisposer(disposer);
    } catch (error) {
      this.errors.push(error);
    }
  }

  private createSuspension(steps: SuspensionSteps): Suspension {
    return new Suspension(
      {
        getHooks: () => this.suspendHooks,
        invokeDisposer: this.invokeDisposer,
        isClosed: () => this.conditions.isClosed(),
        waitForCleanup: () => this.waitForCleanup(),
        getErrors: () => this.errors,
        onEnd: () => {
          // Cleared before `paused`, since a reaction to that may suspend again at once and would
          // be refused while the old suspension is still resuming.
          this.suspension = undefined;
          runInAction(() => this.paused.set(false));
        },
      },
      steps,
    );
  }

  private createHandle(suspension: Suspension): SuspensionHandle {
    const lease = Symbol('suspension');
    let hasResumed = false;
    // False once this holder has let go, even if others keep the pause.
    const isHeld = () => !hasResumed && !suspension.isOver() && this.suspension === suspension;
    const whenPrepared = (isWanted: () => boolean) => {
      const prepared = suspension.prepared.then(() => {
        if (!isWanted()) throw new Error('Application SDK suspend canceled');
      });
      // The holder may look at it later, or never.
      prepared.catch(() => {});
      return prepared;
    };
    suspension.leases.add(lease);
    return {
      prepared: whenPrepared(() => !suspension.isOver()),
      retryPreparation: () => {
        if (!isHeld() || suspension.isResuming) {
          return Promise.reject(new Error('Application SDK suspension is no longer held'));
        }
        // Has to come before `whenPrepared`, which reads the promise that `retry` replaces. While
        // a preparation is still running, `retry` does nothing and the caller joins that one.
        suspension.retry();
        return whenPrepared(isHeld);
      },
      resume: async () => {
        // After the end of the pause or of the application there is nothing to wake; the call just
        // waits for the steps under way and resolves.
        if (suspension.isOver() || this.suspension !== suspension) {
          await suspension.waitForSteps();
          return;
        }
        hasResumed = true;
        suspension.leases.delete(lease);
        // With two holders the count goes 2, 1, 0 and only the second call wakes anything. After a
        // failed resume it is still 0, so the same handle can try again.
        if (suspension.leases.size === 0) await suspension.resume();
      },
    };
  }
}
