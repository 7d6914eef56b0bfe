const DEFAULT_EXIT_TIMEOUT = 20_000;

interface Parameters {
  /** The client has not ended in time. */
  onTimeout: (timeout: number) => void;
  /** In ms. */
  timeout?: number;
}

/** Sees to it that a client which has begun to quit ends, whatever its page does. */
export class AppExit {
  #timer: NodeJS.Timeout | undefined;
  #isStarted = false;

  constructor(private readonly parameters: Parameters) {}

  /** From here on the window is not shown again. */
  get isStarted(): boolean {
    return this.#isStarted;
  }

  start(): void {
    if (this.#isStarted) return;
    this.#isStarted = true;
    const { onTimeout, timeout = DEFAULT_EXIT_TIMEOUT } = this.parameters;
    this.#timer = setTimeout(onTimeout, timeout, timeout);
  }

  dispose(): void {
    clearTimeout(this.#timer);
  }
}
