import { randomUUID } from 'node:crypto';

import type { Page } from '@pelora/desktop';
import type { PictureInPictureTarget } from '@pelora/shell-bridge';

import type { ShellLog } from '../../utils/shellLog';
import { updatePictureInPicture } from './updatePictureInPicture';

/**
 * Decides which video floats, and has the page do it: one run at a time, and after it another one if something changed
 * meanwhile.
 */
export class PictureInPictureUpdater {
  readonly #ownerId = randomUUID();
  #backgroundSessionId = randomUUID();
  #target: PictureInPictureTarget | undefined;
  /** JSON of the target that the page has dealt with in this stay in the background. */
  #handledTarget: string | undefined;
  /** Unknown until the page has told. That holds nothing back. */
  #isCallActive: boolean | undefined;
  #revision = 0;
  #isInFlight = false;
  #isDisposed = false;

  constructor(
    private readonly page: Page,
    private readonly log: Pick<ShellLog, 'warn'>,
    private isWindowShown: boolean,
  ) {}

  setWindowShown(isShown: boolean): void {
    if (isShown && !this.isWindowShown) this.#beginSession();
    this.isWindowShown = isShown;
    this.scheduleUpdate();
  }

  setTarget(target: PictureInPictureTarget | undefined): void {
    this.#target = target;
    this.#handledTarget = undefined;
    this.scheduleUpdate();
  }

  setCallActive(isCallActive: boolean): void {
    this.#isCallActive = isCallActive;
    if (!isCallActive) this.#beginSession();
    this.setTarget(isCallActive ? this.#target : undefined);
  }

  resetSession(): void {
    this.#beginSession();
    this.setTarget(undefined);
  }

  /** Closes the floating window, unless it is the user's own. */
  dispose(): void {
    this.#isDisposed = true;
    this.setTarget(undefined);
  }

  scheduleUpdate(): void {
    this.#revision += 1;
    if (!this.#isInFlight && !this.page.isDestroyed()) void this.#update();
  }

  #beginSession(): void {
    this.#backgroundSessionId = randomUUID();
    this.#handledTarget = undefined;
  }

  get #wantedTarget(): PictureInPictureTarget | undefined {
    const isWanted = !this.#isDisposed && this.#isCallActive !== false && !this.isWindowShown;
    return isWanted ? this.#target : undefined;
  }

  async #update(): Promise<void> {
    const revision = this.#revision;
    const sessionId = this.#backgroundSessionId;
    const target = this.#wantedTarget;
    const text = target && JSON.stringify(target);
    if (text !== undefined && text === this.#handledTarget) return;

    this.#isInFlight = true;
    try {
      const isHandled = await this.page.run(updatePictureInPicture, [target ?? null, this.#ownerId, sessionId], {
        // Without one the page may open no floating window.
        userGesture: target !== undefined,
      });
      const isStillWanted = sessionId === this.#backgroundSessionId && text === JSON.stringify(this.#wantedTarget);
      if (isHandled && isStillWanted && !this.page.isDestroyed()) this.#handledTarget = text;
    } catch (error) {
      if (!this.page.isDestroyed())
        this.log.warn(
          `failed to update automatic picture-in-picture: ${error instanceof Error ? error.message : String(error)}`,
        );
    }
    this.#isInFlight = false;
    if (revision !== this.#revision) this.scheduleUpdate();
  }
}
