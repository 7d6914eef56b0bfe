/** How much work in ms may hold up everything else. */
const LONGEST_TURN = 50;

/**
 * Does each piece of work at once, unless there is so much of it that the page would stand still: then each waits for a turn
 * of its own, in order. A browser hands over in one go whatever has arrived together, be it a thousand messages of a stranger.
 */
export class Turns {
  #waiting: (() => void)[] = [];
  /** Milliseconds of the present turn that are used up. */
  #spent: number | undefined;

  take(work: () => void): void {
    if (this.#spent === undefined) this.#begin();
    if (this.#waiting.length > 0 || (this.#spent ?? 0) >= LONGEST_TURN) this.#waiting.push(work);
    else this.#run(work);
  }

  /** Forgets what is waiting. */
  clear(): void {
    this.#waiting = [];
  }

  /** The next turn is sure to come, also after work that failed. Unlike a timer, it isn't late in a hidden tab. */
  #begin(): void {
    this.#spent = 0;
    const { port1, port2 } = new MessageChannel();
    port1.addEventListener('message', () => {
      port1.close();
      this.#spent = undefined;
      // One only: the promises that it settles come before the next, as between two events of a socket.
      const work = this.#waiting.shift();
      if (!work) return;
      this.#begin();
      this.#run(work);
    });
    port1.start();
    port2.postMessage(undefined);
  }

  #run(work: () => void): void {
    const startedAt = performance.now();
    try {
      work();
    } finally {
      this.#spent = (this.#spent ?? 0) + performance.now() - startedAt;
    }
  }
}
