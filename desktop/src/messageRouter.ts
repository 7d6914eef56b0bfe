/*
 * Delivers page messages by channel name over two paths. One-way messages go through an emitter to
 * the channel's listeners; a request goes to the one handler registered for its channel and
 * settles with that handler's result. Each registration returns the function that ends it.
 */
import { Emitter } from './emitter';
import type { MessageSender, PageMessages } from './platform/messages';

type Handler = (sender: MessageSender, ...values: unknown[]) => unknown;

/** Brings what pages send to the shell's listeners and handlers. */
export class MessageRouter implements PageMessages {
  readonly #listeners = new Emitter<{ [channel: string]: [MessageSender, ...unknown[]] }>();
  readonly #handlers = new Map<string, Handler>();

  on(channel: string, listener: (sender: MessageSender, ...values: unknown[]) => void): () => void {
    return this.#listeners.on(channel, listener);
  }

  handle(channel: string, handler: Handler): () => void {
    if (this.#handlers.has(channel)) throw new Error(`"${channel}" already has a handler`);
    this.#handlers.set(channel, handler);
    return () => {
      // A late second call must not remove a different handler that has taken the channel since,
      // hence the comparison.
      if (this.#handlers.get(channel) === handler) this.#handlers.delete(channel);
    };
  }

  /** A one-way message of a page. */
  receive(sender: MessageSender, channel: string, ...values: unknown[]): void {
    this.#listeners.emit(channel, sender, ...values);
  }

  /** A page's request. Settles as the page's promise will. */
  async request(sender: MessageSender, channel: string, ...values: unknown[]): Promise<unknown> {
    // Inside an async method a missing handler, like a handler that throws, becomes a rejection
    // and not a synchronous throw.
    const handler = this.#handlers.get(channel);
    if (!handler) throw new Error(`No handler for "${channel}"`);
    return handler(sender, ...values);
  }
}
