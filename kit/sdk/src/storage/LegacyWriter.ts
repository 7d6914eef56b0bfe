import { throwErrors, type AbortableRequest } from '@pelora/async';

import {
  DEFAULT_LEGACY_FENCE,
  findActiveTransition,
  parseLegacyFence,
  type LegacyFence,
  type LegacyResource,
} from './legacyFence';
import type { LegacyStoragePorts } from './legacyStoragePlatform';
import { LegacyWritePermit, type WritePermit } from './LegacyWritePermit';
import { collectErrors, PendingWork } from './PendingWork';
import { ApplicationSdkStorageError } from './storageError';
import type { StorageLock } from './storageLocks';

/** Held shared by every writer, and alone by a page that moves the stored preferences elsewhere. */
export const LEGACY_WRITERS_LOCK = 'pelora:application-sdk:legacy:writers';

/** Held by the one page that moves the stored preferences, or takes all pages to a new build. */
export const LEGACY_TRANSITION_LOCK = 'pelora:application-sdk:legacy:transition';

export interface ActivationReceipt {
  readonly activationId: string;
  readonly epoch: number;
  readonly resource: string;
}

interface ActivationHold {
  id: string;
  pausing: Promise<ActivationReceipt>;
  resuming?: Promise<void>;
}

/** None of these functions may start or close the writer that calls it. */
export interface LegacyWriterOptions {
  resource: LegacyResource;
  /** Stops watching the stores and takes what they hold. Called once more when the last writes under way are done. */
  captureAndFreeze(): void;
  /** Writes what was taken. */
  flushFrozen(permit: WritePermit): void | Promise<void>;
  /** Watches the stores again. */
  resume(): void;
}

/**
 * In "quiescing" another page may want the stored preferences for itself: the writer looks, and if so it saves and
 * makes room. It is "paused" when it has, or when it could not start again, and "retired" once the preferences have
 * moved.
 */
export type LegacyWriterPhase = 'created' | 'starting' | 'running' | 'quiescing' | 'paused' | 'retired' | 'closed';

export interface LegacyWriterState {
  phase: LegacyWriterPhase;
  epoch: number | undefined;
  /** The last failure. */
  error: unknown;
  /** While it is held, nobody else moves the preferences. */
  hasLease: boolean;
}

/** Lets a page write the stored preferences while no other page is moving them. */
export class LegacyWriter {
  #phase: LegacyWriterPhase = 'created';
  #error: unknown;
  #lease: StorageLock | undefined;
  #epoch: number | undefined;
  #fence: LegacyFence = DEFAULT_LEGACY_FENCE;
  #hasStarted = false;
  #isFrozen = false;
  #isInHook = false;

  #leaseRequest: AbortableRequest<StorageLock | undefined> | undefined;
  #starting: Promise<void> | undefined;
  #quiescing: Promise<void> | undefined;
  #closing: Promise<void> | undefined;
  #flushing: LegacyWritePermit | undefined;
  #unsubscribe: (() => void) | undefined;
  readonly #writes = new PendingWork();
  readonly #refreshes = new PendingWork();

  /** Only the newest refresh acts. */
  #refreshNumber = 0;
  #hasMissedNotice = false;
  /** The transition that this writer has made room for. */
  #quiescedFor: string | undefined;
  #hold: ActivationHold | undefined;

  /** Saves and stands still while the pages change to a new build. Only the same id ends it. */
  readonly activation = {
    pause: async (id: string): Promise<ActivationReceipt> => {
      this.#assertActivation(id, this.#hold?.id ?? id);
      if (!this.#hold) {
        this.#phase = 'quiescing';
        this.#refreshNumber++;
        this.#hold = { id, pausing: this.#pauseFor(id) };
        return this.#hold.pausing;
      }
      const receipt = await this.#hold.pausing;
      if (!(await this.#isFenceAsAtStart())) throw new ApplicationSdkStorageError('LEGACY_ACTIVATION_INVALID');
      this.#assertActivation(id, this.#hold?.id);
      return receipt;
    },
    resume: async (id: string): Promise<void> => {
      const hold = this.#hold;
      this.#assertActivation(id, hold?.id);
      if (hold) await (hold.resuming ??= this.#resumeAfter(hold).finally(() => (hold.resuming = undefined)));
    },
  };

  constructor(
    private readonly options: LegacyWriterOptions,
    private readonly ports: Pick<LegacyStoragePorts, 'fence' | 'channel' | 'locks'>,
  ) {}

  get state(): LegacyWriterState {
    return { phase: this.#phase, epoch: this.#epoch, error: this.#error, hasLease: this.#lease !== undefined };
  }

  start(): Promise<void> {
    this.#refuseInHook();
    if (this.#hold && !this.#isClosed())
      return Promise.reject(new ApplicationSdkStorageError('LEGACY_ACTIVATION_PAUSED'));
    if (this.#starting) return this.#starting;
    switch (this.#phase) {
      case 'running':
        return Promise.resolve();
      case 'closed':
        return Promise.reject(new ApplicationSdkStorageError('LEGACY_WRITER_CLOSED'));
      case 'quiescing':
        return Promise.reject(new ApplicationSdkStorageError('LEGACY_TRANSITION_PENDING'));
      default:
        return this.#startNow();
    }
  }

  /** Runs a write that is done when it returns. */
  runSync<Result>(write: (permit: WritePermit) => Result): Result {
    const scope = this.#openScope();
    let isUnderWay = false;
    try {
      const result = this.#callHook(() => write(scope.permit));
      if (isThenable(result)) {
        isUnderWay = true;
        this.#writes.add(Promise.resolve(result).finally(() => scope.finish())).catch(() => undefined);
        throw new ApplicationSdkStorageError('LEGACY_ASYNC_WRITE_REQUIRES_RUN');
      }
      scope.permit.assertActive();
      return result;
    } finally {
      if (!isUnderWay) scope.finish();
    }
  }

  /** Runs a write that takes time. Making room and closing wait for it. */
  run<Result>(write: (permit: WritePermit) => Result | Promise<Result>): Promise<Result> {
    return this.#writes.add(this.#run(write));
  }

  /** Saves a last time. After a failure that left the right to write in place, another call tries again. */
  close(): Promise<void> {
    this.#refuseInHook();
    this.#closing ??= this.#close().catch((error: unknown) => {
      if (this.#lease) this.#closing = undefined;
      throw error;
    });
    return this.#closing;
  }

  async #run<Result>(write: (permit: WritePermit) => Result | Promise<Result>): Promise<Result> {
    const scope = this.#openScope();
    try {
      const result = await this.#callHook(() => write(scope.permit));
      scope.permit.assertActive();
      return result;
    } catch (error) {
      this.#error = error;
      throw error;
    } finally {
      scope.finish();
    }
  }

  async #close(): Promise<void> {
    this.#phase = 'closed';
    this.#leaseRequest?.abort();
    await this.#starting?.catch(() => undefined);
    const hold = this.#hold;
    const errors = await collectErrors([() => hold?.resuming, () => hold?.pausing, () => this.#quiescing]);
    if (this.#lease) {
      errors.push(...(await this.#save()));
      const untold = errors.length ? await collectErrors([() => this.#reportFailure()]) : [];
      errors.push(...untold);
      // As long as the lease is held, nobody can move the preferences without their last changes.
      if (!untold.length) this.#releaseLease();
    }
    this.#ignoreNotices();
    await this.#refreshes.drain();
    throwErrors(errors, 'Legacy writer cleanup failed');
  }

  #assertActivation(id: string, holder: string | undefined): void {
    if (this.#isInHook || this.#isClosed() || !id || id !== holder)
      throw new ApplicationSdkStorageError('LEGACY_ACTIVATION_INVALID');
  }

  async #isFenceAsAtStart(): Promise<boolean> {
    this.#fence = await this.#readFence();
    return !this.#fence.pending && this.#fence.epoch === this.#epoch && this.#isOwnerLegacy();
  }

  async #pauseFor(activationId: string): Promise<ActivationReceipt> {
    try {
      await Promise.allSettled([this.#starting, this.#quiescing, this.#refreshes.drain()]);
      const epoch = this.#epoch;
      if (this.#isClosed() || !this.#lease || epoch === undefined)
        throw new ApplicationSdkStorageError('LEGACY_WRITER_NOT_ACTIVE');
      throwErrors(await this.#save(), 'Legacy activation pause failed');
      this.#assertActivation(activationId, this.#hold?.id);
      if (!(await this.#isFenceAsAtStart())) throw new ApplicationSdkStorageError('LEGACY_TRANSITION_PENDING');
      this.#releaseLease();
      return Object.freeze({ activationId, epoch, resource: this.options.resource });
    } catch (error) {
      this.#error = error;
      throw error;
    } finally {
      if (!this.#isClosed()) this.#phase = 'paused';
    }
  }

  async #resumeAfter({ id, pausing }: ActivationHold): Promise<void> {
    await pausing.catch(() => undefined);
    await this.#writes.drain();
    this.#assertActivation(id, this.#hold?.id);
    await this.#startNow();
    this.#hold = undefined;
    if (this.#hasMissedNotice) this.#handleNotice();
  }

  #startNow(): Promise<void> {
    this.#phase = 'starting';
    this.#starting = this.#acquireAndResume().finally(() => {
      this.#starting = undefined;
      if (this.#hasMissedNotice) this.#handleNotice();
    });
    return this.#starting;
  }

  async #acquireAndResume(): Promise<void> {
    try {
      this.#releaseLease();
      this.#unsubscribe ??= this.ports.channel.subscribe(() => this.#handleNotice());
      this.#lease = await this.#requestLease();
      this.#assertOpen();
      this.#fence = await this.#readFence();
      this.#assertOpen();
      if (this.#hold && !this.#hold.resuming) throw new ApplicationSdkStorageError('LEGACY_ACTIVATION_PAUSED');
      if (findActiveTransition(this.#fence)) throw new ApplicationSdkStorageError('LEGACY_TRANSITION_PENDING');
      if (!this.#isOwnerLegacy()) {
        this.#phase = 'retired';
        throw new ApplicationSdkStorageError('LEGACY_SOURCE_RETIRED');
      }
      this.#epoch = this.#fence.epoch;
      this.#phase = 'running';
      this.#isFrozen = false;
      this.#callHook(() => this.options.resume());
      this.#hasStarted = true;
    } catch (error) {
      await this.#undoStart(this.#isClosed() ? new ApplicationSdkStorageError('LEGACY_WRITER_CLOSED', error) : error);
    }
  }

  async #requestLease(): Promise<StorageLock> {
    this.#leaseRequest = this.ports.locks.acquire(LEGACY_WRITERS_LOCK, 'shared');
    try {
      const lease = await this.#leaseRequest.promise;
      if (!lease) throw new ApplicationSdkStorageError('LEGACY_LEASE_UNAVAILABLE');
      return lease;
    } finally {
      this.#leaseRequest = undefined; // from now on an abort would give back the lease
    }
  }

  async #undoStart(failure: unknown): Promise<never> {
    this.#error = failure;
    const hasResumed = this.#phase === 'running';
    if (!this.#isClosed() && this.#phase !== 'retired') this.#phase = this.#hasStarted ? 'paused' : 'created';
    const errors = await collectErrors([
      () => hasResumed && this.#freeze(),
      () => this.#writes.drain(),
      () => this.#releaseLease(),
    ]);
    if (!this.#hasStarted) this.#ignoreNotices();
    throwErrors([failure, ...errors], 'Legacy writer start cleanup failed');
    throw failure;
  }

  /** Somebody changed the fence. Until it is known how, nothing is written. */
  #handleNotice(): void {
    if (this.#isClosed()) return;
    this.#hasMissedNotice = !this.#hasStarted || this.#starting !== undefined || this.#hold !== undefined;
    if (this.#hasMissedNotice) return;
    if (this.#phase === 'running') this.#phase = 'quiescing';
    const isLatest = this.#createRelevance();
    const refresh = this.#refresh(isLatest).catch((error: unknown) => {
      this.#error = error;
      if (isLatest()) this.#phase = 'paused';
    });
    void this.#refreshes.add(refresh);
  }

  #createRelevance(): () => boolean {
    const number = ++this.#refreshNumber;
    return () => !this.#isClosed() && number === this.#refreshNumber;
  }

  async #refresh(isLatest: () => boolean): Promise<void> {
    const fence = await this.#readFence();
    if (!isLatest()) return;
    this.#fence = fence;
    const transition = findActiveTransition(fence);
    if (transition?.id !== this.#quiescedFor) this.#flushing?.cancel();
    if (transition) {
      if (this.#lease && !this.#quiescing && this.#quiescedFor !== transition.id) await this.#makeRoom(transition.id);
      return;
    }
    await this.#quiescing?.catch(() => undefined);
    if (!isLatest()) return;
    this.#quiescedFor = undefined;
    if (!this.#isOwnerLegacy()) {
      this.#releaseLease();
      this.#phase = 'retired';
    } else if (this.#lease && this.#epoch === fence.epoch) {
      this.#phase = 'running';
      if (this.#isFrozen) this.#callHook(() => this.options.resume());
      this.#isFrozen = false;
    } else {
      await (this.#starting ?? this.#startNow());
    }
  }

  /** Saves and lets go of the stored preferences, for the page that wants to move them. */
  async #makeRoom(transitionId: string): Promise<void> {
    this.#quiescedFor = transitionId;
    this.#quiescing = this.#quiesce(transitionId).finally(() => {
      this.#quiescing = undefined;
      this.#handleNotice(); // it may have been decided meanwhile
    });
    await this.#quiescing;
  }

  async #quiesce(transitionId: string): Promise<void> {
    this.#phase = 'quiescing';
    const errors = await this.#save();
    if (errors.length && this.#fence.pending?.id === transitionId)
      errors.push(...(await collectErrors([() => this.#reportFailure()])));
    this.#releaseLease();
    if (!this.#isClosed()) this.#phase = 'paused';
    throwErrors(errors, 'Legacy writer did not quiesce');
  }

  #save(): Promise<unknown[]> {
    return collectErrors([
      () => this.#freeze(),
      () => this.#writes.drain(),
      () => this.#callHook(() => this.options.captureAndFreeze()),
      () => this.#flush(),
    ]);
  }

  #freeze(): void {
    if (this.#isFrozen) return;
    this.#isFrozen = true;
    this.#callHook(() => this.options.captureAndFreeze());
  }

  async #flush(): Promise<void> {
    const scope = this.#createScope();
    this.#flushing = scope;
    try {
      await this.#callHook(() => this.options.flushFrozen(scope.permit));
      scope.permit.assertActive();
    } finally {
      scope.finish();
      this.#flushing = undefined;
    }
  }

  /** Whoever is moving the preferences must not go on without the changes that could not be saved. */
  async #reportFailure(): Promise<void> {
    if (!this.#fence.pending) return;
    await this.ports.fence.fail(this.#fence.pending.id);
    this.ports.channel.publish();
  }

  async #readFence(): Promise<LegacyFence> {
    return parseLegacyFence(await this.ports.fence.read()) ?? DEFAULT_LEGACY_FENCE;
  }

  #isOwnerLegacy(): boolean {
    return this.#fence.owners[this.options.resource].kind === 'legacy';
  }

  #openScope(): LegacyWritePermit {
    if (this.#phase !== 'running') throw new ApplicationSdkStorageError('LEGACY_WRITER_NOT_ACTIVE');
    return this.#createScope();
  }

  /** Good for the lease and epoch of this moment alone. */
  #createScope(): LegacyWritePermit {
    const [lease, epoch] = [this.#lease, this.#epoch];
    if (!lease || epoch === undefined) throw new ApplicationSdkStorageError('LEGACY_WRITER_NOT_ACTIVE');
    return new LegacyWritePermit(epoch, () => {
      if (this.#lease !== lease || this.#epoch !== epoch) throw new ApplicationSdkStorageError('LEGACY_LEASE_LOST');
    });
  }

  #releaseLease(): void {
    this.#lease?.release();
    this.#lease = undefined;
  }

  #ignoreNotices(): void {
    this.#unsubscribe?.();
    this.#unsubscribe = undefined;
  }

  #callHook<Result>(hook: () => Result): Result {
    const wasInHook = this.#isInHook;
    this.#isInHook = true;
    try {
      return hook();
    } finally {
      this.#isInHook = wasInHook;
    }
  }

  #refuseInHook(): void {
    if (this.#isInHook) throw new ApplicationSdkStorageError('LEGACY_REENTRANT_LIFECYCLE');
  }

  #assertOpen(): void {
    if (this.#isClosed()) throw new ApplicationSdkStorageError('LEGACY_WRITER_CLOSED');
  }

  #isClosed(): boolean {
    return this.#phase === 'closed';
  }
}

function isThenable(value: unknown): value is PromiseLike<unknown> {
  return typeof value === 'object' && value !== null && 'then' in value && typeof value.then === 'function';
}
