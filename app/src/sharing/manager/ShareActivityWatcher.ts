/*
 * Turns reports of share activity into calls of one of two callbacks, made only when the value
 * differs from the last one.
 */
import type { ShareActivity } from '../contracts';

/** Tells whether the way is free: "available" means that no connection presents. */
export class ShareActivityWatcher {
  /**
   * Undefined until the first report, which therefore calls back whether it is true or false.
   */
  private isActive: boolean | undefined;
  private endSubscription: (() => void) | undefined;

  constructor(private readonly shareActivity: ShareActivity) {}

  subscribe({ onAvailable, onNotAvailable }: { onAvailable(): void; onNotAvailable(): void }): void {
    this.unsubscribe();
    this.endSubscription = this.shareActivity.subscribe(({ isActive }) => {
      if (isActive === this.isActive) return;
      // Stored first, so that `hasActiveShare` already agrees inside the callback.
      this.isActive = isActive;
      if (isActive) onNotAvailable();
      else onAvailable();
    });
  }

  hasActiveShare(): boolean {
    return this.isActive === true;
  }

  unsubscribe(): void {
    this.endSubscription?.();
    this.endSubscription = undefined;
    this.isActive = undefined;
  }
}
