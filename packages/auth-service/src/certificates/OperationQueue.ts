import { createCancelError, type AbortableRequest } from '@pelora/async';
import { deferred } from '@pelora/utils';

type QueuedOperation = { start(): void; stop(): void };

/** Runs operations one after the other. One that is aborted makes room at once; its signal tells it to wind up. */
export class OperationQueue {
  /** The first one runs. */
  #operations: QueuedOperation[] = [];

  run(work: (signal: AbortSignal) => Promise<void>): AbortableRequest<void> {
    const { promise, resolve, reject } = deferred();
    const stopping = new AbortController();
    const operation: QueuedOperation = {
      start: () => {
        void work(stopping.signal)
          .then(resolve, reject)
          .then(() => this.#remove(operation));
      },
      stop: () => {
        if (!this.#operations.includes(operation)) return;
        reject(createCancelError('OperationQueue'));
        stopping.abort();
        this.#remove(operation);
      },
    };
    this.#operations.push(operation);
    if (this.#operations.length === 1) operation.start();
    return { promise, abort: operation.stop };
  }

  dispose(): void {
    // From the back, so that none gets its turn on the way.
    for (const operation of this.#operations.toReversed()) operation.stop();
  }

  #remove(operation: QueuedOperation): void {
    const wasRunning = this.#operations[0] === operation;
    this.#operations = this.#operations.filter((other) => other !== operation);
    if (wasRunning) this.#operations[0]?.start();
  }
}
