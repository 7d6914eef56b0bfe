/*
 * Moves the ownership of a stored resource from the old keys to a name space, with the fence
 * record as the state shared with the writers. The pending entry goes from 'quiescing' to
 * 'copying', and the last write drops it, names the new owner and raises the epoch. Leases, the
 * channel subscription and the caller's callbacks queue their endings in one list, which is worked
 * through after success and failure alike. Aborts and notices set state and interrupt the current
 * wait; the move itself then throws at its next check.
 */
import { runAsyncCleanups, type AbortableRequest } from '@pelora/async';

import { collectErrors as collectNow } from '../../application/facade/collectErrors';
import {
  DEFAULT_LEGACY_FENCE,
  parseLegacyFence,
  type LegacyFence,
  type LegacyResource,
  type PendingTransition,
} from '../../storage/legacyFence';
import type { CoverageLease, LegacyStoragePorts } from '../../storage/legacyStoragePlatform';
import { LEGACY_TRANSITION_LOCK, LEGACY_WRITERS_LOCK } from '../../storage/LegacyWriter';
import { LegacyWritePermit, type WritePermit } from '../../storage/LegacyWritePermit';
import { collectErrors } from '../../storage/PendingWork';
import { ApplicationSdkStorageError } from '../../storage/storageError';
import { ensure, isFilledText } from '../checks';

export interface TransferPermit extends WritePermit {
  transitionId: string;
  resource: LegacyResource;
  targetNamespace: string;
  /** Runs `callback` when the move ends, before anybody else may write again. */
  own(callback: () => unknown): void;
}

export interface TransitionOptions {
  resource: LegacyResource;
  targetNamespace: string;
  transfer(permit: TransferPermit): unknown;
}

export interface TransitionResult {
  /**
   * With 'already-owned', `transfer` isn't called, and the id is that of the earlier move.
   */
  status: 'already-owned' | 'completed';
  epoch: number;
  transitionId: string;
}

/** Moves a resource into a name space: it stops every writer of the old keys, has them copied, and notes the new owner. */
export class LegacyTransitionCoordinator {
  constructor(private readonly ports: LegacyStoragePorts) {}

  transition(options: TransitionOptions): AbortableRequest<TransitionResult> {
    const transition = new Transition(this.ports, options);
    return { promise: transition.run(), abort: () => transition.abort() };
  }
}

/**
 * The fence must still hold this very move, at the epoch it began with, and the old keys must
 * still own the resource. Otherwise somebody else has changed it, and going on would overwrite
 * that.
 */
function assertLegacyFenceUnchanged(
  fence: LegacyFence,
  { id, options: { resource, targetNamespace }, epoch }: { id: string; options: TransitionOptions; epoch: number },
): asserts fence is LegacyFence & { pending: PendingTransition } {
  const { pending, owners } = fence;
  const isSameMove = pending?.id === id && pending.resource === resource && pending.namespace === targetNamespace;
  ensure(isSameMove && fence.epoch === epoch && owners[resource].kind === 'legacy', 'LEGACY_FENCE_CHANGED');
}

class Transition {
  /**
   * While this is undefined, #markFailed() leaves the fence alone, since a pending entry there
   * would belong to another attempt.
   */
  #id: string | undefined;
  #coverage: CoverageLease | undefined;
  #permit: LegacyWritePermit | undefined;
  #abortRequest: (() => void) | undefined;
  #isAborted = false;
  /** From the last change of the fence on, nothing stops the move. */
  #isBeyondAbort = false;
  /**
   * Set before the cleanups run, so that late aborts and notices don't disturb them.
   */
  #isOver = false;
  /** What a notice has brought to light. */
  #noticed: { error: unknown } | undefined;
  readonly #abortErrors: unknown[] = [];
  /** Newest first. */
  readonly #ends: (() => unknown)[] = [];

  constructor(
    private readonly ports: LegacyStoragePorts,
    private readonly options: TransitionOptions,
  ) {}

  abort(): void {
    if (this.#isAborted || this.#isBeyondAbort || this.#isOver) return;
    this.#isAborted = true;
    this.#interrupt();
  }

  async run(): Promise<TransitionResult> {
    // Puts the first step off by a microtask, so that an abort() right after the call is seen
    // before anything is acquired.
    await Promise.resolve();
    const outcome = await this.#move().catch((error: unknown) => {
      const own = this.#isAborted ? new ApplicationSdkStorageError('LEGACY_TRANSITION_ABORTED', error) : error;
      // A noticed error wins over what the interruption made the move throw, since it is the
      // cause.
      return this.#noticed ?? { error: own };
    });
    this.#isOver = true;
    const hasFailed = 'error' in outcome;
    // The order matters: the fence is marked failed while the locks are still held, then the
    // permit is finished. The list follows, where the writers lock comes before the transition
    // lock, and the coverage last.
    const errors = await collectErrors([
      () => hasFailed && this.#markFailed(),
      () => this.#permit?.finish(),
      ...this.#ends,
    ]);
    errors.push(...this.#abortErrors);
    // A failed cleanup makes even a completed move reject. The fence names the new owner all the
    // same, so another call for the same name space gets 'already-owned'.
    if (errors.length > 0)
      throw new AggregateError(hasFailed ? [outcome.error, ...errors] : errors, 'Legacy transition cleanup failed');
    if (hasFailed) throw outcome.error;
    return outcome;
  }

  async #move(): Promise<TransitionResult> {
    const { fence: store, channel, locks, coverage } = this.ports;
    const { resource, targetNamespace: namespace, transfer } = this.options;
    this.#test();
    ensure(
      resource in DEFAULT_LEGACY_FENCE.owners && isFilledText(namespace) && typeof transfer === 'function',
      'LEGACY_TRANSITION_INVALID',
    );
    ensure(coverage, 'LEGACY_COVERAGE_REQUIRED');
    this.#coverage = await this.#lease(coverage.acquire());
    // The check inside #lease() ran before #coverage was set, so this is the first one that
    // includes the coverage.
    this.#test();
    await this.#lease(locks.acquire(LEGACY_TRANSITION_LOCK, 'exclusive', true));

    const stored = parseLegacyFence(await store.read());
    this.#test();
    // `stored` is kept beside the default, because the compare-and-set below must be given what
    // was really read, even if that was nothing.
    const fence = stored ?? DEFAULT_LEGACY_FENCE;
    const { epoch, pending } = fence;
    const owner = fence.owners[resource];
    if (owner.kind === 'sdk') {
      ensure(owner.namespace === namespace, 'LEGACY_OWNER_CONFLICT');
      return { status: 'already-owned', epoch, transitionId: owner.transitionId };
    }
    // The move ends with `epoch + 1`, which must stay exact: from 9007199254740991 on, it would
    // not be a safe integer.
    ensure(epoch < Number.MAX_SAFE_INTEGER, 'LEGACY_EPOCH_EXHAUSTED');
    ensure(!pending || (pending.resource === resource && pending.namespace === namespace), 'LEGACY_PENDING_CONFLICT');
    // An attempt that broke off is taken over under its id, by which the import knows what it has written already.
    const id = pending?.id ?? this.ports.createTransitionId();
    ensure(isFilledText(id), 'LEGACY_TRANSITION_INVALID');
    this.#id = id;

    // An entry without `failed`, as a page leaves it that was closed during the move, is used as
    // it stands. A failed one is written anew without the mark, which #readOwnFence() would
    // reject.
    if (!pending || pending.failed)
      await store.compareAndSet(stored, { ...fence, pending: { id, resource, namespace, phase: 'quiescing' } });
    // Comes before the notice goes out, so that no writer's answer is missed.
    this.#ends.unshift(channel.subscribe(() => void this.#handleNotice()));
    channel.publish();
    this.#test();
    await this.#lease(locks.acquire(LEGACY_WRITERS_LOCK, 'exclusive'));

    // Read anew after the wait for the lock, as a writer may have marked the move failed in the
    // meantime.
    const quiet = await this.#readOwnFence(id, epoch);
    if (quiet.pending.phase !== 'copying')
      await store.compareAndSet(quiet, { ...quiet, pending: { ...quiet.pending, phase: 'copying' } });
    await this.#transfer(id, epoch);

    const copied = await this.#readOwnFence(id, epoch);
    // Set before the write, not after it: an abort during the write couldn't tell whether the move
    // had already taken effect.
    this.#isBeyondAbort = true;
    const owners = { ...copied.owners, [resource]: { kind: 'sdk', namespace, transitionId: id } };
    await store.compareAndSet(copied, { formatVersion: 1, epoch: epoch + 1, owners });
    channel.publish();
    return { status: 'completed', epoch: epoch + 1, transitionId: id };
  }

  async #transfer(transitionId: string, epoch: number): Promise<void> {
    const { resource, targetNamespace, transfer } = this.options;
    // Through the permit, the copy runs into #test() and so learns of an abort, a notice or lost
    // coverage.
    const scope = new LegacyWritePermit(epoch, () => this.#test());
    this.#permit = scope;
    scope.permit.assertActive();
    const own = (callback: () => unknown) => {
      ensure(!this.#isOver && !this.#isBeyondAbort, 'LEGACY_PERMIT_CLOSED');
      // Queued before the permit is checked, so that the callback runs at the end even if the
      // check throws.
      this.#ends.unshift(callback);
      scope.permit.assertActive();
    };
    await runAsyncCleanups(
      [() => transfer({ ...scope.permit, transitionId, resource, targetNamespace, own }), () => scope.cancel()],
      'Failed to finish legacy transfer',
    );
  }

  /**
   * Keeps the request's abort function within reach of #interrupt() during the wait. The release
   * is queued before the check, so that a lease granted just as the move is aborted is still given
   * back.
   */
  async #lease<Lease extends Pick<CoverageLease, 'release'>>({
    promise,
    abort,
  }: AbortableRequest<Lease | undefined>): Promise<Lease> {
    this.#abortRequest = abort;
    const lease = await promise.finally(() => (this.#abortRequest = undefined));
    ensure(lease, 'LEGACY_LEASE_UNAVAILABLE');
    this.#ends.unshift(() => lease.release());
    this.#test();
    return lease;
  }

  async #readFence(): Promise<LegacyFence> {
    return parseLegacyFence(await this.ports.fence.read()) ?? DEFAULT_LEGACY_FENCE;
  }

  async #readOwnFence(id: string, epoch: number) {
    const fence: LegacyFence = await this.#readFence();
    this.#test();
    assertLegacyFenceUnchanged(fence, { id, options: this.options, epoch });
    ensure(!fence.pending.failed, 'LEGACY_QUIESCE_FAILED');
    return fence;
  }

  /** A writer that could not save its last changes marks the move failed. */
  async #handleNotice(): Promise<void> {
    const isWanted = () => !this.#isOver && !this.#isBeyondAbort;
    if (!isWanted()) return;
    try {
      const { pending } = await this.#readFence();
      // A failed mark counts for this very move only. A fence that can't be read or parsed stops
      // the move too.
      ensure(pending?.id !== this.#id || !pending?.failed, 'LEGACY_QUIESCE_FAILED');
    } catch (error) {
      // Asked again, as the move may have passed its last step during the read.
      if (!isWanted()) return;
      this.#noticed ??= { error };
      this.#interrupt();
    }
  }

  /** Lets the writers of the old keys go on. */
  async #markFailed(): Promise<void> {
    if (this.#id === undefined) return;
    const fence = await this.#readFence();
    // If the final write went through although it reported an error, no pending entry is left, and
    // the completed move isn't marked.
    if (fence.pending?.id !== this.#id) return;
    await this.ports.fence.compareAndSet(fence, {
      ...fence,
      pending: { ...fence.pending, phase: 'quiescing', failed: true },
    });
    this.ports.channel.publish();
  }

  #interrupt(): void {
    this.#abortErrors.push(...collectNow([() => this.#abortRequest?.(), () => this.#permit?.cancel()]));
  }

  /**
   * Aborts and notices can't stop running code; they take effect where the move, or its permit,
   * calls this.
   */
  #test(): void {
    ensure(!this.#isAborted, 'LEGACY_TRANSITION_ABORTED');
    this.#coverage?.assertActive();
    if (this.#noticed) throw this.#noticed.error;
  }
}
