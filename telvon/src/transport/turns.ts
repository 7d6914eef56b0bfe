/** How much work in ms may hold up everything else. */
const LONGEST_TURN = 50;

/**
 * Does each piece of work at once, unless there is so much of it that the page would stand still: then the rest waits its
 * turn, in order. A browser hands over in one go whatever has arrived together, be it a thousand messages of a stranger.
 */
export class Turns<Work> {
  #waiting: Work[] = [];
  /** Milliseconds of the present turn that are used up. */
  #spent: number | undefined;

  constructor(private readonly run: (work: Work) => void) {}

  take(work: Work): void {
    if (this.#spent === undefined) this.#begin();
    this.#waiting.push(work);
    if (this.#waiting.length === 1) this.#work();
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
      if (this.#waiting.length === 0) return;
      this.#begin();
      this.#work();
    });
    port1.start();
    port2.postMessage(undefined);
  }

  #work(): void {
    while (this.#waiting.length > 0 && (this.#spent ?? 0) < LONGEST_TURN) {
      const startedAt = performance.now();
      try {
        this.run(this.#waiting.shift()!);
      } finally {
        this.#spent = (this.#spent ?? 0) + performance.now() - startedAt;
      }
    }
  }
}
