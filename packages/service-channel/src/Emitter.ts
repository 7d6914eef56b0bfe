export type Handler = (payload: unknown) => void;

/** Events from a fixed list. Handlers run in the order of their registration. */
export class Emitter {
  readonly #handlers: Map<string, Set<Handler>>;

  constructor(readonly eventNames: readonly string[]) {
    this.#handlers = new Map(eventNames.map((name) => [name, new Set()]));
    if (this.#handlers.size < eventNames.length)
      throw new Error(`Event names must be unique: ${eventNames.join(', ')}`);
  }

  on(event: string, handler: Handler): () => void {
    this.#handlersOf(event).add(handler);
    return () => this.off(event, handler);
  }

  off(event: string, handler: Handler): void {
    this.#handlers.get(event)?.delete(handler);
  }

  hasHandlers(event: string): boolean {
    return this.#handlersOf(event).size > 0;
  }

  /** A handler that is added meanwhile waits for the next time, and one that is removed is skipped. */
  emit(event: string, payload: unknown = {}): void {
    const handlers = this.#handlersOf(event);
    for (const handler of Array.from(handlers)) if (handlers.has(handler)) handler(payload);
  }

  removeAllHandlers(): void {
    for (const handlers of this.#handlers.values()) handlers.clear();
  }

  #handlersOf(event: string): Set<Handler> {
    const handlers = this.#handlers.get(event);
    if (!handlers) throw new Error(`Event ${event} not supported`);
    return handlers;
  }
}
