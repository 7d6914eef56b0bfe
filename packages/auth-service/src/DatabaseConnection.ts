/*
 * Keeps one IndexedDB connection, where the latest `open` or `close` wins. Each `open` marks
 * itself with a fresh symbol, which a later call replaces. A connection that arrives after that is
 * closed at once, and its `open` rejects.
 */
import type { IDBPDatabase } from 'idb';

/** Holds at most one connection, and none that arrives after `close`. */
export class DatabaseConnection {
  #database: IDBPDatabase | undefined;
  #opening: symbol | undefined;

  constructor(private readonly failures: { notOpen: string; overtaken: string }) {}

  get database(): IDBPDatabase {
    if (!this.#database) throw new Error(this.failures.notOpen);
    return this.#database;
  }

  async open(connect: () => Promise<IDBPDatabase>): Promise<void> {
    // The old connection goes first, so after a failed `connect` the getter throws `notOpen`.
    this.close();
    const opening = Symbol('opening');
    this.#opening = opening;
    const database = await connect();
    if (this.#opening !== opening) {
      database.close();
      throw new Error(this.failures.overtaken);
    }
    this.#database = database;
  }

  close(): void {
    this.#opening = undefined;
    this.#database?.close();
    this.#database = undefined;
  }
}
