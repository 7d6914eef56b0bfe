/** Calls its listeners in the order in which they came; one that leaves meanwhile is skipped. */
export class Listeners<Value = void> {
  readonly #entries = new Set<{ listener: (value: Value) => void }>();

  /** With `onFailure`, a listener that throws keeps no other from its turn. */
  constructor(private readonly onFailure?: (error: unknown) => void) {}

  add(listener: (value: Value) => void): () => void {
    const entry = { listener };
    this.#entries.add(entry);
    return () => void this.#entries.delete(entry);
  }

  notify(value: Value): void {
    for (const entry of Array.from(this.#entries)) {
      try {
        if (this.#entries.has(entry)) entry.listener(value);
      } catch (error) {
        if (!this.onFailure) throw error;
        this.onFailure(error);
      }
    }
  }

  clear(): void {
    this.#entries.clear();
  }
}
