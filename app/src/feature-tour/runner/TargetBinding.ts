/*
 * Keeps an observable reference to a step's laid out target and gives up when it stays away too
 * long. Changes to the page renew the reference, and an autorun starts or stops the countdown by
 * it and by the pause. `start` must be called for any of this, and its returned function ends it
 * all.
 */
import { autorun, observable, runInAction } from 'mobx';

import { findElementByTestIds, hasLayoutBox, observeTestIdMutations } from '../page/lookups';
import { startCountdown } from './frames';

/** How long a target that has gone may take to come back. */
const TARGET_RECOVERY_MS = 1500;

type Options = {
  targetIds: readonly string[];
  targetWaitTimeout: number;
  hasPaused: () => boolean;
  onMissingTarget: () => void;
  onRecoveryExpired: () => void;
};

/** Follows the element that a step points at, as it comes, goes and is replaced. */
export class TargetBinding {
  private readonly element = observable.box<HTMLElement | undefined>(undefined, { deep: false });
  /**
   * Never goes back to false: it decides between the wait for a first appearance and the shorter
   * story of a recovery, each with its own callback.
   */
  private wasFound = false;
  private stopCountdown?: () => void;

  constructor(private readonly options: Options) {}

  /** Observable. */
  get target(): HTMLElement | undefined {
    return this.element.get();
  }

  /** Returns its end. */
  start(): () => void {
    // Read before the autorun, so a target that is already there starts no countdown.
    this.read();
    const stopObserving = observeTestIdMutations(() => this.read());
    const stopWatching = autorun(() => {
      // A pause cancels the countdown, and resuming starts a full one. Page changes that still
      // find no target leave the value undefined and so don't restart it.
      this.stopCountdown?.();
      if (!this.target && !this.options.hasPaused()) this.waitForTarget();
    });
    return () => {
      stopObserving();
      stopWatching();
      this.stopCountdown?.();
    };
  }

  private read(): void {
    const found = findElementByTestIds(this.options.targetIds);
    const target = found && hasLayoutBox(found) ? found : undefined;
    this.wasFound ||= target !== undefined;
    runInAction(() => this.element.set(target));
  }

  private waitForTarget(): void {
    const { targetWaitTimeout, onMissingTarget, onRecoveryExpired } = this.options;
    const [limit, giveUp] = this.wasFound
      ? [TARGET_RECOVERY_MS, onRecoveryExpired]
      : [targetWaitTimeout, onMissingTarget];
    this.stopCountdown = startCountdown(limit, () => {
      // A target shown by a mere change of class or style triggers no mutation callback, so look
      // once more before giving up.
      this.read();
      if (!this.target) giveUp();
    });
  }
}
