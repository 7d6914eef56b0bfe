/*
 * Holds a pause for several holders at once and ends it when the last one lets go. The steps start
 * on construction, and those that fail stay in a shared set, from which `retryPreparation` and the
 * final `resume` try them again. The manager is told to end the pause only after that repair, and
 * only if nobody holds it by then.
 */
import { throwAggregate } from '../../application/facade/collectErrors';
import type { PwaPauseHandle } from '../../application/facade/variantModules';
import { collectErrors } from '../../storage/PendingWork';

/** What has to be done before the pause holds. After a failure `retry` is tried until it succeeds. */
export type PauseStep = { run(): unknown; retry(): unknown };

/** One pause of the manager, from the first who asks for it to the last who lets go. */
export class PwaPauseCycle {
  readonly #leases = new Set<symbol>();
  readonly #unfinished = new Set<PauseStep>();
  readonly #prepared: Promise<void>;
  #repairing: Promise<void> | undefined;
  #resuming: Promise<void> | undefined;

  constructor(
    steps: PauseStep[],
    private readonly manager: { isCurrent(): boolean; report(error: unknown): void; end(): void },
  ) {
    this.#prepared = this.#attempt(steps, 'run', 'PwaManager pause failed');
    // Holders see the failure through `prepared`. This handler keeps it from being reported as
    // unhandled when nobody is waiting yet.
    this.#prepared.catch(() => {});
  }

  hold(): PwaPauseHandle {
    const lease = Symbol('pause');
    this.#leases.add(lease);
    const assertHeld = () => {
      if (!this.#leases.has(lease) || !this.manager.isCurrent() || this.#resuming)
        throw new Error('PwaManager pause is no longer held');
    };
    return Object.freeze({
      prepared: this.#prepared,
      retryPreparation: async () => {
        assertHeld();
        await this.#repair();
        // The lease may have been given back during the repair.
        assertHeld();
      },
      resume: async () => {
        this.#leases.delete(lease);
        // With two holders, the first `resume` leaves one lease and returns, while the second
        // leaves none and starts the ending.
        if (this.#leases.size === 0)
          await (this.#resuming ??= this.#resume().finally(() => (this.#resuming = undefined)));
      },
    });
  }

  async #resume(): Promise<void> {
    await this.#repair();
    // Someone may have called `hold` during the repair, in which case the pause goes on.
    if (this.manager.isCurrent() && this.#leases.size === 0) this.manager.end();
  }

  #repair(): Promise<void> {
    const repair = async () => {
      await this.#prepared.catch(() => {});
      if (this.manager.isCurrent())
        await this.#attempt([...this.#unfinished], 'retry', 'PwaManager preparation repair failed');
    };
    return (this.#repairing ??= repair().finally(() => (this.#repairing = undefined)));
  }

  async #attempt(steps: PauseStep[], way: keyof PauseStep, failure: string): Promise<void> {
    const attempts = steps.map((step) =>
      collectErrors([
        async () => {
          // Noted before it runs and removed only on success, so a step that throws stays for the
          // next repair.
          this.#unfinished.add(step);
          await step[way]();
          this.#unfinished.delete(step);
        },
      ]),
    );
    const errors = (await Promise.all(attempts)).flat();
    for (const error of errors) this.manager.report(error);
    throwAggregate(errors, failure);
  }
}
