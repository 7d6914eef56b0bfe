import { createDeferred, throwCollectedErrors } from '@pelora/framework';
import type { Deferred } from '@pelora/utils';

import type { Reservation } from '../../contracts/lifecycle';
import { Constructions, type ConstructionTools } from './Constructions';
import { HeldState } from './HeldState';

export type ReleaseResult = { readonly kind: 'held' | 'open' };

/** Says that at one moment nothing was under way or in doubt. */
export interface LocalReceipt {
  readonly scope: 'local-admission';
  readonly localEpoch: number;
  /** Throws when that may no longer be so. */
  assertCurrentLocal(): void;
}

/** While it lasts, nothing new is constructed. */
export interface RootLease {
  readonly prepared: Promise<LocalReceipt>;
  /** Tries again after `prepared` has failed. */
  retryPreparation(): Promise<LocalReceipt>;
  /** May be called again after it has failed. */
  release(): Promise<ReleaseResult>;
}

type Preparation = Deferred<LocalReceipt> & {
  isStarted: boolean;
  isSettled: boolean;
  isRetry: boolean;
  epoch?: number;
};
/** From the first lease to the opening after the last. */
type HoldCycle = { preparation?: Preparation; opening?: Promise<ReleaseResult> };
type Lease = { cycle: HoldCycle; releasing?: Promise<ReleaseResult>; isReleased: boolean };

/**
 * Owns what the page constructs after its start. Each construction is recorded with the way to undo it, and whoever holds
 * the root knows that nothing new begins and whether anything is left over.
 */
export class ApplicationRoot {
  private readonly constructions: Constructions;
  private readonly held: HeldState;
  private readonly leases = new Set<Lease>();
  private cycle?: HoldCycle;
  /** Grows with everything that can make a receipt wrong. */
  private epoch = 0;

  constructor(isOpen: () => boolean = () => true) {
    const advance = () => (this.epoch += 1);
    this.constructions = new Constructions(isOpen, advance);
    this.held = new HeldState(advance, () => {
      if (this.held.state.isHeld && this.cycle?.preparation) this.startPreparation(this.cycle, this.cycle.preparation);
    });
  }

  getLifecycleState = (): { readonly isHeld: boolean } => this.held.state;

  subscribeLifecycle = (callback: () => void): (() => void) => this.held.subscribe(callback);

  assertCanConstruct = (): void => this.constructions.assertCanConstruct();

  /** For a construction that the caller performs and settles itself. */
  reserveConstruction = (): Reservation => this.constructions.reserve();

  runConstruction = <Value>(factory: (tools: ConstructionTools) => Value | Promise<Value>): Promise<Value> =>
    this.constructions.run(factory);

  retryCleanup = (id: string): Promise<void> => this.constructions.retryCleanup(id);

  getCensus = () =>
    Object.freeze({
      scope: 'local-admission' as const,
      localEpoch: this.epoch,
      isHeld: this.held.state.isHeld,
      leases: this.leases.size,
      work: this.constructions.gate.getMembership(),
      observerErrors: [...this.held.observerErrors],
      records: this.constructions.getCensus(),
    });

  hold = (): RootLease => {
    const cycle = (this.cycle ??= {});
    const lease: Lease = { cycle, isReleased: false };
    this.leases.add(lease);
    this.constructions.gate.closeInput();
    const preparation = this.reservePreparation(cycle, { isRetry: false });
    this.held.publish(true);
    this.startPreparation(cycle, preparation);
    return Object.freeze({
      prepared: preparation.promise,
      retryPreparation: () =>
        lease.isReleased ? Promise.reject(new Error('Local lease has been released')) : this.prepare(cycle),
      release: () => this.release(lease),
    });
  };

  private prepare(cycle: HoldCycle): Promise<LocalReceipt> {
    if (!this.isCurrent(cycle)) return Promise.reject(new Error('Local hold is no longer current'));
    const preparation = this.reservePreparation(cycle, { isRetry: true });
    this.startPreparation(cycle, preparation);
    return preparation.promise;
  }

  /** The preparation under way serves everyone. A finished one does so only as long as nothing has changed since. */
  private reservePreparation(cycle: HoldCycle, { isRetry }: { isRetry: boolean }): Preparation {
    const last = cycle.preparation;
    const isFresh = last?.isSettled && !isRetry && this.held.state.isHeld && last.epoch === this.epoch;
    if (last && (!last.isSettled || isFresh)) return last;
    cycle.preparation = { ...createDeferred<LocalReceipt>(), isStarted: false, isSettled: false, isRetry };
    return cycle.preparation;
  }

  /** During a broadcast it waits for the end of it, since subscribers may still begin or end work. */
  private startPreparation(cycle: HoldCycle, preparation: Preparation): void {
    if (preparation.isStarted || this.held.isBroadcasting) return;
    preparation.isStarted = true;
    void Promise.resolve()
      .then(() => this.runPreparation(cycle, preparation))
      .finally(() => (preparation.isSettled = true))
      .then(preparation.resolve, preparation.reject);
  }

  private async runPreparation(cycle: HoldCycle, preparation: Preparation): Promise<LocalReceipt> {
    if (preparation.isRetry) this.held.broadcast();
    await this.constructions.drain();
    if (!this.isCurrent(cycle)) throw new Error('Local preparation is no longer current');
    const blockers = this.getBlockers();
    if (blockers.length > 0) throwCollectedErrors(blockers, 'Local preparation is incomplete');
    const { epoch } = this;
    preparation.epoch = epoch;
    return Object.freeze<LocalReceipt>({
      scope: 'local-admission',
      localEpoch: epoch,
      assertCurrentLocal: () => {
        const isUnchanged = this.isCurrent(cycle) && epoch === this.epoch && this.constructions.isQuiet();
        if (!isUnchanged || this.getBlockers().length > 0) throw new Error('Local receipt is stale');
      },
    });
  }

  private isCurrent(cycle: HoldCycle): boolean {
    return this.cycle === cycle && this.held.state.isHeld;
  }

  private getBlockers(): unknown[] {
    return [...this.held.getFailures(), ...this.constructions.getBlockers()];
  }

  private release(lease: Lease): Promise<ReleaseResult> {
    lease.releasing ??= this.finishRelease(lease).catch((error: unknown) => {
      lease.releasing = undefined;
      throw error;
    });
    return lease.releasing;
  }

  private async finishRelease(lease: Lease): Promise<ReleaseResult> {
    const { cycle } = lease;
    this.leases.delete(lease);
    await this.prepare(cycle);
    const isLast = this.leases.size === 0 && this.cycle === cycle;
    const result = isLast ? await this.open(cycle) : this.getReleaseResult();
    lease.isReleased = true;
    return result;
  }

  private getReleaseResult(): ReleaseResult {
    return { kind: this.held.state.isHeld ? 'held' : 'open' };
  }

  private open(cycle: HoldCycle): Promise<ReleaseResult> {
    cycle.opening ??= this.finishOpening().finally(() => (cycle.opening = undefined));
    return cycle.opening;
  }

  private async finishOpening(): Promise<ReleaseResult> {
    const { gate } = this.constructions;
    gate.resume();
    const { version, errors } = this.held.publish(false);
    if (errors.length > 0) {
      gate.closeInput();
      errors.push(...this.held.publish(true).errors);
      await this.constructions.drain();
      throwCollectedErrors([...new Set([...errors, ...this.getBlockers()])], 'Local open failed');
    }
    if (this.held.state.isHeld || this.leases.size > 0 || version !== this.held.version) {
      if (this.leases.size === 0) throw new Error('Local opening was interrupted; retry the release handle');
      return { kind: 'held' };
    }
    this.cycle = undefined;
    return { kind: 'open' };
  }
}
