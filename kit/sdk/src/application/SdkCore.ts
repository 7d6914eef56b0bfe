/*
 * Builds the parts of one application and takes them through start, pause and shutdown, with
 * `phase` as shared state. The constructor wires storage, commands, root and bindings to one
 * lifecycle; `start` then awaits host, storage and start callbacks, and looks after each wait
 * whether a shutdown came in between. `shutdown` does what can be done in the same turn and leaves
 * the waiting to `finishShutdown`, which decides from two flags how much may be torn down.
 * `invokeDisposer` and `refuseToJoin` are a pair: one notes running clean-ups, the other turns
 * away callers who would wait for themselves.
 */
import { runAsyncCleanups, runCleanups } from '@pelora/async';
import { createDeferred } from '@pelora/framework';

import { ApplicationSdkStorageError } from '../storage/storageError';
import { ApplicationBindings } from './bindings/ApplicationBindings';
import { CommandExecutor } from './commands/CommandExecutor';
import { RequestSignal } from './commands/RequestSignal';
import type { ApplicationSdkConfig, ApplicationSdkHost, PreferencesOwner, ShutdownReport } from './configuration';
import { ApplicationLifecycle, type SuspensionHandle } from './lifecycle/ApplicationLifecycle';
import type { InvokeDisposer } from './lifecycle/invokeDisposer';

import { ApplicationRoot, type RootLease } from './root/ApplicationRoot';

export type SdkPhase = 'created' | 'starting' | 'running' | 'shutting-down' | 'stopped' | 'failed' | 'destroyed';
/**
 * A failed start resolves with its errors instead of rejecting, so callers have to look at
 * `status`.
 */
export type SdkStartResult = { status: 'started' } | { status: 'failed'; errors: readonly unknown[] };

const CLOSED_PHASES: readonly SdkPhase[] = ['shutting-down', 'stopped', 'failed', 'destroyed'];
const SAVE_FAILED = 'Application settings could not all be saved';

/** Starts and ends everything in order, and tears nothing down while settings may still be unsaved. */
export class SdkCore {
  phase: SdkPhase = 'created';
  lastShutdown?: ShutdownReport;
  readonly lifecycle: ApplicationLifecycle;
  readonly commands: CommandExecutor;
  readonly bindings: ApplicationBindings;
  readonly root: ApplicationRoot;
  readonly storage?: PreferencesOwner;

  private starting?: Promise<SdkStartResult>;
  /**
   * While this is set, further calls share it. `finishShutdown` clears it when another attempt can
   * still achieve something.
   */
  private shuttingDown?: Promise<ShutdownReport>;
  private destroying?: Promise<ShutdownReport>;
  private isDestroying = false;
  private isShutdownRequested = false;
  private areCommandsDisposed = false;

  /**
   * True only during the synchronous part of a callback; what it leaves pending during a shutdown
   * is in `pendingCleanups`.
   */
  private isInDisposer = false;
  private readonly pendingCleanups = new Set<Promise<unknown>>();

  private isRootOpen = false;
  private isRootCleaned = false;
  private suspensionLease?: RootLease;
  private shutdownLease?: RootLease;

  constructor(
    private readonly configuration: ApplicationSdkConfig,
    private readonly host?: ApplicationSdkHost,
  ) {
    // Fields are set before this body runs, and the arrow function keeps its `this` when it is
    // handed on.
    const { invokeDisposer } = this;
    const isActive = () => this.isLive() && !this.lifecycle.isSuspended;
    this.lifecycle = new ApplicationLifecycle(
      { isLive: () => this.isLive(), isClosed: () => this.isClosed() },
      invokeDisposer,
    );
    this.commands = new CommandExecutor(() => this.isRunning() && !this.lifecycle.isSuspended, invokeDisposer);

    const storage = this.createStorageOwner();
    if (storage) {
      this.storage = storage;
      // Registered before anything else is owned: disposers run in the order of registration, so
      // storage closes ahead of those added later.
      this.lifecycle.own(() => storage.close());
      this.lifecycle.onSuspend({ suspend: () => this.captureStorage(), resume: () => {} });
    }

    this.root = new ApplicationRoot(() => this.isRootOpen && isActive());
    this.lifecycle.onSuspend({
      suspend: async () => {
        // A repeated preparation goes on with the lease it already has instead of taking a second
        // hold on the root.
        this.suspensionLease ??= this.root.hold();
        await this.suspensionLease.retryPreparation();
      },
      resume: async () => {
        // The lease is forgotten only after its release has succeeded, so a failed resume still
        // has it for the next try.
        await this.suspensionLease?.release();
        this.suspensionLease = undefined;
      },
    });
    this.lifecycle.onShutdownSync(() => {
      this.holdForShutdown();
    });
    // After a failed start this is the only way to the root's clean-up; in a shutdown
    // `finishShutdown` has called it before, and this call finds nothing left to do.
    this.lifecycle.own(() => this.cleanRoot());

    this.bindings = new ApplicationBindings({
      isActive,
      invokeDisposer,
      onSuspend: (hook) => this.onSuspend(hook),
      addDisposer: (disposer) => this.lifecycle.own(disposer),
      onStart: (callback) => this.lifecycle.onStart(callback),
      reportError: (error) => this.lifecycle.reportError(error),
    });
  }

  /**
   * Runs once: later calls get the same result, also a failed one. After a shutdown request the
   * refusal comes first, whatever the earlier result was.
   */
  start = (): Promise<SdkStartResult> => {
    if (this.isShutdownRequested || this.isDestroying) {
      const errors = [new Error('Application SDK cannot be started after shutdown')];
      return Promise.resolve({ status: 'failed', errors });
    }
    this.starting ??= this.runStart();
    return this.starting;
  };

  /**
   * A call that joins a running shutdown gets its promise, and its own `reason` is dropped. The
   * refusal is checked before that, so even joining is turned down while a clean-up is pending.
   */
  shutdown = (reason = 'manual'): Promise<ShutdownReport> => {
    const refusal = this.refuseToJoin();
    if (refusal) return Promise.reject(refusal);
    if (this.shuttingDown) return this.shuttingDown;

    this.isShutdownRequested = true;
    this.phase = 'shutting-down';
    const { promise, resolve, reject } = createDeferred<ShutdownReport>();
    this.shuttingDown = promise;
    // From here to the end of this call everything happens at once: a page that goes away gives no second chance.
    this.lifecycle.runShutdownSync();
    const effects = this.bindings.stopEffects();
    // `finishShutdown` looks at this promise only after other waits; without a handler now, an
    // early failure would count as an unhandled rejection.
    effects.catch(() => {});
    const errors: unknown[] = [];
    // A failed capture must not stop the shutdown. The error stays in the report, which makes the
    // status `failed` even if the later capture succeeds.
    try {
      this.captureStorage();
    } catch (error) {
      errors.push(error);
    }
    // Runs in this same turn up to its first `await`, so open commands are cancelled before
    // `shutdown` returns.
    this.finishShutdown(reason, effects, errors).then(resolve, reject);
    return promise;
  };

  destroy = (): Promise<ShutdownReport> => {
    const refusal = this.refuseToJoin();
    if (refusal) return Promise.reject(refusal);
    // Set before joining, because a shutdown that is already under way reads it at each decision
    // and then accepts unsaved settings too.
    this.isDestroying = true;
    this.destroying ??= this.shutdown().finally(() => (this.phase = 'destroyed'));
    return this.destroying;
  };

  suspend = (): SuspensionHandle => {
    const refusal = this.refuseToJoin();
    if (refusal) throw refusal;
    if (!this.isRunning()) throw new Error('Application SDK is not running');
    if (this.host?.canSuspend && !this.host.canSuspend()) {
      throw new Error('Application SDK suspension was not admitted');
    }
    const handle = this.lifecycle.suspend({
      drain: () => this.commands.dispose(),
      afterDrain: async () => {
        this.captureStorage();
        await this.storage?.flush();
      },
      // `dispose` returns its failures as a list, so they have to be thrown here to stop the
      // resume. The flags are read after the wait, since a shutdown may have been requested during
      // it.
      beforeResume: async () => {
        const errors = await this.commands.dispose();
        if (errors.length > 0) throw new AggregateError(errors, 'Application SDK command cleanup failed');
        if (this.isShutdownRequested || this.isDestroying) throw new Error('Application SDK resume canceled');
      },
      beforeOpen: () => this.storage?.resume(),
    });
    // The refusal is worked out at each call, not when the handle is made: a clean-up may begin
    // long after that. `resume` may pass a pending clean-up once the shutdown has settled the
    // suspension and no longer waits for it; from inside a disposer it is still refused.
    const guard = (run: () => Promise<void>, canWaitForCleanup: () => boolean) => () => {
      const refusal = this.refuseToJoin(canWaitForCleanup());
      return refusal ? Promise.reject(refusal) : run();
    };
    return Object.freeze({
      prepared: handle.prepared,
      retryPreparation: guard(handle.retryPreparation, () => false),
      resume: guard(handle.resume, () => this.areCommandsDisposed),
    });
  };

  onSuspend = ({ suspend, resume, commit }: Parameters<ApplicationLifecycle['onSuspend']>[0]): (() => void) =>
    this.lifecycle.onSuspend({
      suspend,
      resume,
      // Run as a disposer, so that a lifecycle call made directly in `commit` is refused.
      commit: () => {
        if (commit) this.invokeDisposer(commit);
      },
    });

  /**
   * Also works during the start, so start callbacks can use it. The signal ends at the next
   * suspension or at the application's end, whichever comes first.
   */
  createRequestSignal = <Payload = void>(): RequestSignal<Payload> => {
    const isActive = () => this.isLive() && !this.lifecycle.isSuspended;
    if (!isActive()) throw new Error('Application SDK is not running');
    const signal = new RequestSignal<Payload>(isActive);
    const removeHook = this.lifecycle.onSuspend({ suspend: () => signal.dispose(), resume: () => {} });
    this.lifecycle.own(() => {
      removeHook();
      signal.dispose();
    });
    return signal;
  };

  private isLive(): boolean {
    return this.phase === 'starting' || this.phase === 'running';
  }

  private isRunning(): boolean {
    return this.phase === 'running' && !this.isDestroying;
  }

  private isClosed(): boolean {
    return CLOSED_PHASES.includes(this.phase);
  }

  private createStorageOwner(): PreferencesOwner | undefined {
    const { storage, variant } = this.configuration;
    if (!storage) return undefined;
    // Read at each call, so the owner sees a pause that begins after it was made.
    const canWrite = () => !this.lifecycle.isSuspended;
    const owner = this.host?.createStorageOwner?.({ namespace: storage.namespace, variant, canWrite });
    if (!owner) throw new ApplicationSdkStorageError('STORAGE_PLATFORM_UNAVAILABLE');
    return owner;
  }

  /** What could be taken is written, also when one store fails to give its part. */
  private captureStorage(): void {
    const { storage } = this;
    if (storage) runCleanups([() => storage.captureAndFreeze(), () => storage.journalSync()], SAVE_FAILED);
  }

  /** Remembers what the callback leaves running, since nobody may wait for a shutdown that waits for him. */
  private readonly invokeDisposer: InvokeDisposer = (callback) => {
    // Disposers can nest. An inner one finds true and puts true back, so the outer one stays
    // marked until it restores false.
    const wasInDisposer = this.isInDisposer;
    this.isInDisposer = true;
    try {
      const result = callback();
      // Outside a shutdown nothing is tracked. During one, a returned promise blocks joining until
      // it settles.
      if (this.phase === 'shutting-down' && result !== undefined) this.trackCleanup(result);
      return result;
    } finally {
      this.isInDisposer = wasInDisposer;
    }
  };

  private trackCleanup(result: unknown): void {
    // Failures are swallowed only in this tracking copy; the caller of `invokeDisposer` still gets
    // the original result.
    const cleanup = Promise.resolve(result)
      .catch(() => {})
      .finally(() => this.pendingCleanups.delete(cleanup));
    this.pendingCleanups.add(cleanup);
  }

  /**
   * Gives the error back instead of throwing it, since `suspend` throws it and the others reject
   * with it. `canWaitForCleanup` lifts only the second refusal.
   */
  private refuseToJoin(canWaitForCleanup = false): Error | undefined {
    if (this.isInDisposer) return new Error('A disposer cannot await its own application SDK lifecycle');
    if (this.pendingCleanups.size === 0 || canWaitForCleanup) return undefined;
    return new Error('Application SDK lifecycle cannot be joined while shutdown cleanup is pending');
  }

  private async runStart(): Promise<SdkStartResult> {
    this.phase = 'starting';
    // A function, because a shutdown can change the phase during each wait below.
    const isStarting = () => this.phase === 'starting';
    const canceled = { status: 'failed', errors: [new Error('Application SDK start canceled')] } as const;
    try {
      // A shutdown in the same turn comes first.
      await Promise.resolve();
      if (!isStarting()) return canceled;
      await this.host?.initialize?.();
      if (!isStarting()) return canceled;
      await this.storage?.start();
      if (!isStarting()) return canceled;
      // From here on the host can call for a shutdown, even during the start callbacks, hence the
      // check after them.
      const unsubscribe = this.host?.subscribeShutdown(this.shutdown);
      if (unsubscribe) this.lifecycle.own(unsubscribe);
      this.lifecycle.start();
      if (!isStarting()) return canceled;
    } catch (error) {
      // When a shutdown has taken over, it does the ending as well, and the error is only passed
      // on.
      return { status: 'failed', errors: isStarting() ? await this.failStart(error) : [error] };
    }
    // Start callbacks ran while the root was still closed; constructions are admitted from here.
    this.isRootOpen = true;
    this.phase = 'running';
    return { status: 'started' };
  }

  /**
   * Effects stop before the disposers run. If one fails to stop, nothing is disposed of, and a
   * later `shutdown` can try again.
   */
  private async failStart(error: unknown): Promise<unknown[]> {
    this.phase = 'failed';
    try {
      await this.invokeDisposer(() => this.bindings.stopEffects());
    } catch (stopError) {
      return [error, stopError, ...this.lifecycle.getErrors()];
    }
    return [error, ...(await this.lifecycle.dispose())];
  }

  /**
   * Goes from stopping work to saving to tearing down. A failed clean-up blocks the rest even for
   * `destroy`; unsaved settings block it only without `destroy`.
   */
  private async finishShutdown(reason: string, effects: Promise<void>, errors: unknown[]): Promise<ShutdownReport> {
    const { storage, lifecycle } = this;
    let hasCleanupFailed = false;
    let hasUnsavedData = false;
    /** A failed clean-up may have left settings behind that are not captured. */
    const failCleanup = (...failures: unknown[]) => {
      hasCleanupFailed = true;
      hasUnsavedData ||= storage !== undefined;
      errors.push(...failures);
    };
    /** Whoever destroys the application accepts a loss, but not a clean-up that failed. */
    const mayTearDown = () => !hasCleanupFailed && (!hasUnsavedData || this.isDestroying);

    errors.push(...(await this.commands.dispose()));
    await lifecycle.settleSuspension();
    this.areCommandsDisposed = true;
    await effects.catch(failCleanup);

    if (!hasCleanupFailed) {
      // With storage, a failed callback halts everything after it and is repeated by the next
      // shutdown. Without storage it only shows in the report, and the tear-down goes on.
      const failures = await lifecycle.runShutdown(reason, 'ordinary', storage !== undefined);
      if (storage && failures.length > 0) failCleanup(...failures);
    }
    if (storage && !hasCleanupFailed) {
      try {
        // Captured again, since the callbacks above may have changed settings. A failure counts as
        // unsaved data, not as a failed clean-up, so `destroy` can still proceed.
        await runAsyncCleanups([() => storage.captureAndFreeze(), () => storage.flush()], SAVE_FAILED);
      } catch (error) {
        hasUnsavedData = true;
        errors.push(error);
      }
    }
    if (mayTearDown()) await this.invokeDisposer(() => this.cleanRoot()).catch(failCleanup);
    // Stricter than the tear-down: destroying with unsaved settings runs the disposers but skips
    // the `last` callbacks.
    if (!hasCleanupFailed && !hasUnsavedData) await lifecycle.runShutdown(reason, 'last', false);
    // Asked anew, because the root's clean-up may just have failed; then the disposers are left
    // for another attempt.
    errors.push(...(mayTearDown() ? await lifecycle.dispose() : lifecycle.getErrors()));

    const report: ShutdownReport = Object.freeze({
      reason,
      errors: Object.freeze(errors),
      status: errors.length === 0 ? 'completed' : 'failed',
      ...(storage && { unsavedData: hasUnsavedData }),
    });
    this.lastShutdown = report;
    if (this.isDestroying) this.phase = 'destroyed';
    else this.phase = report.status === 'completed' ? 'stopped' : 'failed';

    // Clearing the promise lets the next `shutdown` make a whole new pass. Otherwise later calls
    // keep getting this report.
    const canStillSave = hasUnsavedData && !this.isDestroying && storage?.facade.state.phase !== 'closed';
    if (hasCleanupFailed || canStillSave) this.shuttingDown = undefined;
    return report;
  }

  private holdForShutdown(): RootLease {
    this.shutdownLease ??= this.root.hold();
    return this.shutdownLease;
  }

  /** Undoes every construction, newest first. Earlier failures are tried again before anything else is touched. */
  private async cleanRoot(): Promise<void> {
    // Set only after a full success, so a failed clean-up is repeated, and a finished one is not.
    if (this.isRootCleaned) return;
    const { root } = this;
    const lease = this.holdForShutdown();
    // Read afresh for each pass, since the first one changes the records. Constructions A, B, C
    // come out as C, B, A.
    const getNewestFirst = () => root.getCensus().records.toReversed();
    for (const { id } of getNewestFirst().filter(({ settled, state }) => settled && state === 'cleanup-failed')) {
      await root.retryCleanup(id);
    }
    await lease.retryPreparation();
    const errors: unknown[] = [];
    // One failure doesn't keep the older constructions from their turn, unlike in the first loop,
    // where it ends the whole attempt.
    for (const { id } of getNewestFirst()) await root.retryCleanup(id).catch((error: unknown) => errors.push(error));
    if (errors.length > 0) throw new AggregateError(errors, 'Application Root cleanup failed');
    this.isRootCleaned = true;
  }
}
