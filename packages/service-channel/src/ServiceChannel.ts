/*
 * Keeps several server connections apart by id and passes each call to the right one. Listeners
 * live in a registry per id, separate from the connection, so they can be added first and are
 * attached when `connect` creates it. A failed connect and a disconnect both remove the connection
 * together with its listeners. Once disposal has begun, new work and new listeners are refused.
 */
import { LIFECYCLE_EVENTS } from './constants';
import { Emitter, type Handler } from './Emitter';
import { browserPlatform, type JsonRpcPlatform } from './jsonRpc/JsonRpcClient';
import { ListenerRegistry } from './ListenerRegistry';
import { type LoginParams, ServiceChannelConnection } from './ServiceChannelConnection';
import { ServiceChannelError } from './ServiceChannelError';

/** Any number of JSON-RPC connections, each under an id that its caller chooses. */
export class ServiceChannel {
  readonly #connections = new Map<string, ServiceChannelConnection>();
  /**
   * An id may have a registry without a connection, when `on` was called before `connect`.
   */
  readonly #registries = new Map<string, ListenerRegistry>();
  readonly #allEventNames: readonly string[];
  #disposing: Promise<void> | undefined;

  /** `eventNames` are the server's events. None may be named like one of `LIFECYCLE_EVENTS`. */
  constructor(
    private readonly eventNames: readonly string[],
    private readonly platform: JsonRpcPlatform = browserPlatform,
  ) {
    // The emitter is built for its check: a server event called "connected", or one listed twice,
    // makes the constructor throw.
    this.#allEventNames = new Emitter([...eventNames, ...LIFECYCLE_EVENTS]).eventNames;
  }

  /** After a failure nothing is left under the id, not even its listeners. */
  async connect({ connectionId, url }: { connectionId: string; url: string }): Promise<void> {
    this.#assertUsable();
    if (this.isConnected(connectionId)) throw ServiceChannelError.connectionExists(connectionId);
    const connection = new ServiceChannelConnection(url, this.eventNames, this.platform);
    // Entered before the first wait, so a second connect under this id is refused while the first
    // is still opening, and `disconnect` can find it.
    this.#connections.set(connectionId, connection);
    // Attached before the connection starts, or listeners would miss "connecting".
    this.#registryOf(connectionId).attach(connection);
    try {
      await connection.connect();
    } catch (error) {
      // "connect-error" has been emitted by now, so the listeners heard it before they are
      // removed.
      await this.#remove(connectionId, connection);
      throw error;
    }
  }

  /** Gives the close code. The id's listeners go too. */
  async disconnect(connectionId: string): Promise<number> {
    const connection = this.#connectionOf(connectionId);
    try {
      // The `await` makes `finally` wait until the socket has closed. Without it the listeners
      // would be removed at once.
      return await connection.disconnect();
    } finally {
      await this.#remove(connectionId, connection);
    }
  }

  dispose(): Promise<void> {
    this.#disposing ??= this.#disposeAll();
    return this.#disposing;
  }

  /** There is a connection under the id, in whatever state. */
  isConnected(connectionId: string): boolean {
    return this.#connections.has(connectionId);
  }

  /**
   * `async` turns the throw for an unknown id or a disposed channel into a rejection, here and in
   * the methods below.
   */
  async login(connectionId: string, params: LoginParams): Promise<unknown> {
    return this.#connectionOf(connectionId).login(params);
  }

  async call(connectionId: string, method: string, params?: unknown): Promise<unknown> {
    return this.#connectionOf(connectionId).call(method, params);
  }

  async notify(connectionId: string, method: string, params?: unknown): Promise<void> {
    return this.#connectionOf(connectionId).notify(method, params);
  }

  async subscribe(connectionId: string, event: string, params?: unknown): Promise<void> {
    return this.#connectionOf(connectionId).subscribe(event, params);
  }

  async unsubscribe(connectionId: string, event: string, params?: unknown): Promise<void> {
    return this.#connectionOf(connectionId).unsubscribe(event, params);
  }

  async listMethods(connectionId: string): Promise<unknown> {
    return this.#connectionOf(connectionId).listMethods();
  }

  /** Also before the connection exists. Returns the end of it. */
  on(connectionId: string, event: string, handler: Handler): () => void {
    this.#assertUsable();
    return this.#registryOf(connectionId).on(event, handler);
  }

  /**
   * Works on a disposed channel and for an unknown id too, where it does nothing. It does not
   * create a registry.
   */
  off(connectionId: string, event: string, handler: Handler): void {
    this.#registries.get(connectionId)?.off(event, handler);
  }

  #assertUsable(): void {
    if (this.#disposing) throw ServiceChannelError.channelDisposed();
  }

  #connectionOf(connectionId: string): ServiceChannelConnection {
    this.#assertUsable();
    const connection = this.#connections.get(connectionId);
    if (!connection) throw ServiceChannelError.connectionNotFound(connectionId);
    return connection;
  }

  #registryOf(connectionId: string): ListenerRegistry {
    const registry = this.#registries.get(connectionId) ?? new ListenerRegistry(this.#allEventNames);
    this.#registries.set(connectionId, registry);
    return registry;
  }

  async #remove(connectionId: string, connection: ServiceChannelConnection): Promise<void> {
    // A disconnect during opening brings both `connect` and `disconnect` here for the same
    // connection. By the second time the id may belong to a newer connection, whose entry and
    // listeners must stay.
    if (this.#connections.get(connectionId) === connection) {
      this.#connections.delete(connectionId);
      this.#registries.get(connectionId)?.dispose();
      this.#registries.delete(connectionId);
    }
    await connection.dispose();
  }

  async #disposeAll(): Promise<void> {
    // Copied before the map is cleared. The listeners go before the sockets close, so they hear
    // nothing of the closing.
    const connections = [...this.#connections.values()];
    this.#connections.clear();
    for (const registry of this.#registries.values()) registry.dispose();
    this.#registries.clear();
    // Waits for all of them, so one connection that fails to close does not hide the outcome of
    // the others. The failures are then thrown together.
    const outcomes = await Promise.allSettled(connections.map((connection) => connection.dispose()));
    const errors = outcomes.flatMap((outcome): unknown[] => (outcome.status === 'rejected' ? [outcome.reason] : []));
    if (errors.length > 0) throw new AggregateError(errors, 'Failed to dispose service channel');
  }
}
