/*
 * Guards the writing to one name space with two locks and a stored generation number. `open` takes
 * a shared `writers` lease that is held until the gate closes or is invalidated, while
 * `openExclusive` takes the same lock for itself alone. `run` then takes the `commit` lock around
 * each piece of work and hands it a permit. The generation noted at opening is compared with the
 * stored one at every check; a mismatch or unreadable metadata drops the lease and tells the
 * `onLost` callbacks, after which the gate stays unusable until it is opened again.
 */
import { collectErrors, throwAggregate } from '../../application/facade/collectErrors';
import type { ApplicationVariant } from '../../contracts/variants';
import { ApplicationSdkStorageError } from '../../storage/storageError';
import type { LockPort, StorageLock } from '../../storage/storageLocks';
import { ensure, isPlainObject, isSafeIntegerFrom } from '../checks';
import { getNamespacePrefix, type PreferencesTransport } from './createPreferencesTransport';

export const METADATA = 'metadata';

export interface PreferencesMetadata {
  formatVersion: 2;
  protocolVersion: 1;
  /** Whoever changes it stops every open writer at its next step. */
  generation: number;
  variant: ApplicationVariant;
}

export interface WritePermit {
  generation: number;
  protocolVersion: 1;
  assertActive(): void;
  onLost(callback: () => void): () => void;
}

type Initialize = (metadata: PreferencesMetadata) => void;

/**
 * Anything else that is stored, a damaged record included, doesn't count as outdated and is left
 * for `#validate` to refuse.
 */
const isOutdated = (stored: unknown) => stored === undefined || (isPlainObject(stored) && stored.formatVersion === 1);

/** Lets several pages write one name space: each holds a lease for its life, and they commit one after another. */
export class PreferencesWriterGate {
  #lease: StorageLock | undefined;
  #generation: number | undefined;
  #isClosed = false;
  /**
   * The aborts of lock requests that still wait, so that `close` can end them.
   */
  readonly #pending = new Set<() => void>();
  readonly #lost = new Set<() => void>();
  /**
   * Dropping the lease may happen in the middle of another failure, so errors from it are kept
   * here for `close` to throw.
   */
  readonly #cleanupErrors: unknown[] = [];

  constructor(
    private readonly namespace: string,
    private readonly variant: ApplicationVariant,
    private readonly transport: PreferencesTransport,
    private readonly locks: LockPort,
  ) {}

  /** `onInitialize` runs, with no other writer about, only when the name space is new or of the older format. */
  async open(onInitialize: Initialize): Promise<void> {
    this.#assertOpen();
    const stored = this.transport.read(METADATA);
    if (isOutdated(stored)) {
      // Called only for its check: a format 1 record of another variant fails here, before any
      // lock is asked for.
      this.#toMetadata(stored);
      // This doesn't wait. A page that holds its shared lease makes it come back empty, so the
      // format never changes under an open writer.
      const alone = await this.#acquire('writers', 'exclusive', true);
      ensure(alone, stored === undefined ? 'METADATA_MISSING_WITH_ACTIVE_WRITERS' : 'INCOMPATIBLE_ACTIVE_WRITERS');
      try {
        // Read again under the lock, as another page may have initialized the name space since the
        // first read.
        if (isOutdated(this.transport.read(METADATA))) this.#initialize(onInitialize);
      } finally {
        alone.release();
      }
    }
    // The exclusive lock must be released by now, or this request would wait for it without end.
    this.#lease = await this.#acquire('writers', 'shared');
    ensure(this.#lease, 'WRITER_LEASE_UNAVAILABLE');
    this.#invalidateOnFailure(() => (this.#generation = this.#readGeneration()));
  }

  async openExclusive(onInitialize: Initialize): Promise<void> {
    this.#assertOpen();
    ensure(!this.#lease, 'WRITER_ALREADY_OPEN');
    this.#lease = await this.#acquire('writers', 'exclusive', true);
    ensure(this.#lease, 'ACTIVE_STORAGE_WRITERS');
    this.#invalidateOnFailure(() => {
      // Unlike in `open`, the callback runs here even when the metadata is up to date.
      this.#initialize(onInitialize);
      this.#generation = this.#readGeneration();
    });
  }

  assertActive(): void {
    this.getGeneration();
  }

  getGeneration(): number {
    this.#assertOpen();
    const generation = this.#generation;
    ensure(this.#lease && generation !== undefined, 'WRITER_LEASE_NOT_READY');
    // The storage is read on each call, which is how a page notices that another one has changed
    // the generation.
    this.#invalidateOnFailure(() => ensure(this.#readGeneration() === generation, 'WRITER_GENERATION_CHANGED'));
    return generation;
  }

  async run<Result>(
    namespace: string,
    mode: 'write' | 'legacy-import',
    work: (permit: WritePermit) => Result | Promise<Result>,
  ): Promise<Result> {
    ensure(namespace === this.namespace, 'NAMESPACE_MISMATCH');
    ensure(mode !== 'legacy-import', 'LEGACY_WRITERS_UNCONTROLLED');
    this.assertActive();
    // Waits for its turn, so the lease may be lost meanwhile. That is why `getGeneration` checks
    // again before the work begins.
    const lock = await this.#acquire('commit', 'exclusive');
    ensure(lock, 'COMMIT_LOCK_UNAVAILABLE');
    let isRunning = true;
    const callbacks: (() => void)[] = [];
    try {
      const result = await work({
        generation: this.getGeneration(),
        protocolVersion: 1,
        assertActive: () => {
          ensure(isRunning, 'WRITE_PERMIT_CLOSED');
          this.assertActive();
        },
        onLost: (callback) => {
          // A wrapper of its own for each registration: the same callback given twice is told
          // twice, and taking one back leaves the other.
          const tell = () => callback();
          callbacks.push(tell);
          // Once the lease is gone or the work is over nobody would tell the callback later, so it
          // is told at once.
          if (isRunning && this.#lease) this.#lost.add(tell);
          else tell();
          return () => this.#lost.delete(tell);
        },
      });
      // If the generation changed during the work, the caller gets an error instead of a result.
      this.assertActive();
      return result;
    } finally {
      isRunning = false;
      for (const callback of callbacks) this.#lost.delete(callback);
      lock.release();
    }
  }

  close(): void {
    if (this.#isClosed) return;
    // Set before the waiting requests are aborted, so that `#acquire` reports them as
    // `WRITER_CLOSED`.
    this.#isClosed = true;
    this.#invalidate();
    throwAggregate(
      [...this.#cleanupErrors, ...collectErrors(this.#pending)],
      'Failed to release application storage resources',
    );
  }

  /** The metadata comes last: it vouches for what `onInitialize` has written. */
  #initialize(onInitialize: Initialize): void {
    const stored = this.transport.read(METADATA);
    const metadata = this.#toMetadata(stored);
    onInitialize(metadata);
    // The callback may have closed the gate. Then the metadata stays outdated, and the next
    // opening initializes again.
    this.#assertOpen();
    if (isOutdated(stored)) this.transport.write(METADATA, metadata);
  }

  #toMetadata(stored: unknown): PreferencesMetadata {
    // A new name space begins with generation 1. A format 1 record with generation 3 becomes
    // format 2 and keeps the 3.
    const generation = stored === undefined ? 1 : this.#validate(stored, isOutdated(stored) ? 1 : 2);
    return { formatVersion: 2, protocolVersion: 1, generation, variant: this.variant };
  }

  #readGeneration(): number {
    return this.#validate(this.transport.read(METADATA), 2);
  }

  #validate(stored: unknown, formatVersion: number): number {
    ensure(
      isPlainObject(stored) &&
        stored.formatVersion === formatVersion &&
        stored.protocolVersion === 1 &&
        stored.variant === this.variant &&
        isSafeIntegerFrom(1, stored.generation),
      'UNSUPPORTED_STORAGE_METADATA',
    );
    return stored.generation;
  }

  async #acquire(name: 'writers' | 'commit', mode: LockMode, ifAvailable = false): Promise<StorageLock | undefined> {
    const { promise, abort } = this.locks.acquire(getNamespacePrefix(this.namespace) + name, mode, ifAvailable);
    this.#pending.add(abort);
    try {
      const lock = await promise;
      // A lock that was granted after closing has no owner any more and would block other pages.
      if (this.#isClosed) lock?.release();
      this.#assertOpen();
      return lock;
    } catch (error) {
      throw this.#isClosed ? new ApplicationSdkStorageError('WRITER_CLOSED') : error;
    } finally {
      this.#pending.delete(abort);
    }
  }

  #invalidateOnFailure(step: () => unknown): void {
    try {
      step();
    } catch (error) {
      this.#invalidate();
      throw error;
    }
  }

  #invalidate(): void {
    const lease = this.#lease;
    const callbacks = [...this.#lost];
    // Lease and callbacks are detached before any callback runs, so a nested call finds nothing to
    // release twice.
    this.#lease = undefined;
    this.#lost.clear();
    this.#cleanupErrors.push(...collectErrors([...callbacks, () => lease?.release()]));
  }

  #assertOpen(): void {
    ensure(!this.#isClosed, 'WRITER_CLOSED');
  }
}
