/** Work under way that somebody may have to wait for. */
export class PendingWork {
  readonly #promises = new Set<Promise<void>>();

  add<Result>(work: Promise<Result>): Promise<Result> {
    const forget = () => void this.#promises.delete(settled);
    const settled = work.then(forget, forget);
    this.#promises.add(settled);
    return work;
  }

  /** Waits until nothing is left, also of what was begun meanwhile. Failures are for those who began the work. */
  async drain(): Promise<void> {
    while (this.#promises.size > 0) await Promise.all(this.#promises);
  }
}

/** Takes the steps one after the other, also after a failed one, and gives what failed. */
export async function collectErrors(steps: (() => unknown)[]): Promise<unknown[]> {
  const errors: unknown[] = [];
  for (const step of steps) {
    try {
      await step();
    } catch (error) {
      errors.push(error);
    }
  }
  return errors;
}
