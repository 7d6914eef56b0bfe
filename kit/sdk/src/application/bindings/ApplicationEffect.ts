import { createDeferred } from '@pelora/framework';

import type { BindingsOwner } from './BindingsOwner';

type Cleanup = () => unknown;
/** Runs something and returns the end of it. What fails later is told to `fail`. */
export type EffectBody = (fail: (error: unknown) => void) => Cleanup;

type Run = {
  outcome?: { off: Cleanup } | { error: unknown };
  ready: { promise: Promise<void>; resolve(): void };
  failure?: { error: unknown };
};

/** Work that has at most one run at a time, and can only begin again when the last one has ended well. */
export class ApplicationEffect {
  private run?: Run;
  private stopping?: Promise<void>;
  private isDisposed = false;
  private isInCleanup = false;

  constructor(
    private readonly owner: BindingsOwner,
    private readonly body: EffectBody,
  ) {}

  dispose(): void {
    this.isDisposed = true;
  }

  start(): void {
    if (this.isDisposed) return;
    if (this.run || this.stopping) throw new Error('Application effect has not finished stopping');
    const run: Run = { ready: createDeferred() };
    this.run = run;
    try {
      const off = this.body((error) => this.fail(run, error));
      if (typeof off !== 'function') throw new TypeError('Application effect must return its cleanup');
      run.outcome = { off };
    } catch (error) {
      run.outcome = { error };
      throw error;
    } finally {
      run.ready.resolve();
    }
    if (run.failure) throw run.failure.error;
  }

  /** A failed stop leaves the run in place: it can be tried again. */
  stop(): Promise<void> {
    if (this.isInCleanup) return Promise.reject(new Error('Application effect cleanup is reentrant'));
    if (!this.run) return Promise.resolve();
    this.stopping ??= this.finishStop(this.run).finally(() => (this.stopping = undefined));
    return this.stopping;
  }

  private fail(run: Run, error: unknown): void {
    if (this.run !== run || this.isDisposed || run.failure || this.stopping) return;
    run.failure = { error };
    if (run.outcome) this.owner.reportError(error);
  }

  private async finishStop(run: Run): Promise<void> {
    // Asked for by the start itself, which has not returned its clean-up yet.
    if (!run.outcome) await run.ready.promise;
    const outcome = run.outcome!;
    if ('error' in outcome) throw outcome.error;
    await this.owner.invokeDisposer(() => {
      this.isInCleanup = true;
      try {
        return outcome.off();
      } finally {
        this.isInCleanup = false;
      }
    });
    this.run = undefined;
  }
}
