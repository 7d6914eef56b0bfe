import { type PromiseStack, stackPromises } from '@pelora/async';

/** Runs the tasks of one key one after the other. Keys don't wait for each other. */
export class PromiseStackByKey {
  readonly #stacks = new Map<string, PromiseStack<void>>();

  add(key: string, task: () => Promise<void>): Promise<void> {
    const stack = this.#stacks.get(key) ?? stackPromises<void>({ noRejectIsNotActual: true });
    this.#stacks.set(key, stack);
    return stack.run(task);
  }

  /** Tasks that haven't started never run. */
  remove(key: string): void {
    this.#stacks.get(key)?.stop();
    this.#stacks.delete(key);
  }
}
