import { createDeferred, createOperationCanceledError } from '@pelora/framework';

/** Lets new work in until it is closed, and knows when everything that came in has ended. */
export class AcceptedWorkGate {
  private accepting = true;
  private generation = 0;
  private drains = 0;
  private readonly pending = new Set<Promise<void>>();

  getMembership() {
    const { accepting, generation, drains } = this;
    return Object.freeze({ accepting, generation, pending: this.pending.size, drains });
  }

  requireOpen(): void {
    if (!this.accepting) throw createOperationCanceledError();
  }

  closeInput(): void {
    if (!this.accepting) return;
    this.accepting = false;
    this.generation += 1;
  }

  /** Resolves once all work that is in has ended, well or not. */
  async drain(): Promise<void> {
    if (this.accepting) throw new Error('Accepted work must be closed before draining');
    this.drains += 1;
    await Promise.all(this.pending);
    this.drains -= 1;
  }

  resume(): void {
    if (this.pending.size > 0 || this.drains > 0) throw new Error('Accepted work has not completed');
    this.accepting = true;
  }

  /**
   * Starts the work at once, or refuses it. `check` throws from the moment on that the gate has been closed, also when it
   * is open again.
   */
  async run<Result>(work: (check: () => void) => Promise<Result>): Promise<Result> {
    const { generation } = this;
    const check = () => {
      this.requireOpen();
      if (generation !== this.generation) throw createOperationCanceledError();
    };
    check();
    const done = createDeferred();
    this.pending.add(done.promise);
    try {
      return await work(check);
    } finally {
      this.pending.delete(done.promise);
      done.resolve();
    }
  }
}
