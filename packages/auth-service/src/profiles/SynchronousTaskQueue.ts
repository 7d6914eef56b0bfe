/** Runs a task at once, unless another one is running: then right after that, within the same outer call. */
export class SynchronousTaskQueue {
  #tasks: (() => void)[] = [];
  #isRunning = false;

  /** A task that throws drops those behind it. */
  enqueue(task: () => void): void {
    this.#tasks.push(task);
    if (this.#isRunning) return;
    this.#isRunning = true;
    try {
      for (let next = this.#tasks.shift(); next; next = this.#tasks.shift()) next();
    } finally {
      this.#isRunning = false;
      this.clear();
    }
  }

  clear(): void {
    this.#tasks = [];
  }
}
