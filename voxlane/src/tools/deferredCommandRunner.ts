type Options<Command, State> = {
  /** Returns what ends the subscription. */
  subscribe: (listener: (state: State) => void) => () => void;
  isReady: (state: State) => boolean;
  isCancelled: (state: State) => boolean;
  onExecute: (command: Command) => void;
};

/** Holds one command until a state comes that allows it, or one that makes it void. */
export class DeferredCommandRunner<Command, State> {
  private unsubscribe: (() => void) | undefined;

  constructor(private readonly options: Options<Command, State>) {}

  /** Takes the place of a command still held. Only states that come from now on count. */
  set(command: Command): void {
    this.cancel();
    const { subscribe, isReady, isCancelled, onExecute } = this.options;
    this.unsubscribe = subscribe((state) => {
      const isDue = isReady(state);
      if (isDue || isCancelled(state)) this.cancel();
      if (isDue) onExecute(command);
    });
  }

  cancel(): void {
    this.unsubscribe?.();
    this.unsubscribe = undefined;
  }
}
