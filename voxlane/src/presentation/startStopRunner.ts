import { createAbortableRequest, repeatCalls, type RepeatCallsOptions, type RepeatedCalls } from '@pelora/async';

type Start<Result> = (signal: AbortSignal) => Promise<Result>;

/** Keeps the start, the updates and the stop of one thing apart: each waits until what came before it has settled. */
export class StartStopRunner {
  private promisePendingStart: Promise<unknown> | undefined;
  private promisePendingUpdate: Promise<unknown> | undefined;
  private promisePendingStop: Promise<unknown> | undefined;
  private cancelableSendPresentation: RepeatedCalls<unknown> | undefined;
  private startAbortController: AbortController | undefined;
  private readonly releases = new Set<() => void>();

  get isStartPending(): boolean {
    return [this.startAbortController, this.promisePendingStart, this.promisePendingUpdate].some(Boolean);
  }

  get isPending(): boolean {
    return this.isStartPending || this.promisePendingStop !== undefined;
  }

  /** Starts until it is complete, also after a failure, as often as the limit allows. */
  async runWithRepeatedCalls<Result>(
    start: Start<Result>,
    isComplete: () => boolean,
    { callLimit }: Pick<RepeatCallsOptions<Result>, 'callLimit'> = { callLimit: 1 },
  ): Promise<Result | undefined> {
    const controller = new AbortController();
    this.startAbortController = controller;
    const calls = repeatCalls(() => this.runStart(() => start(controller.signal)), {
      isComplete,
      callLimit,
      canRepeatAfter: () => true,
    });
    this.cancelableSendPresentation = calls;
    try {
      return await calls;
    } finally {
      if (this.startAbortController === controller) {
        this.startAbortController = undefined;
        this.cancelableSendPresentation = undefined;
      }
    }
  }

  private async runStart<Result>(start: () => Promise<Result>): Promise<Result> {
    const pending = this.untilReset(start);
    this.promisePendingStart = pending;
    try {
      return await pending;
    } finally {
      if (this.promisePendingStart === pending) this.promisePendingStart = undefined;
    }
  }

  async runUpdate<Result>(update: () => Promise<Result>): Promise<Result> {
    const pending = this.awaitPendingStart().then(() => this.untilReset(update));
    this.promisePendingUpdate = pending;
    try {
      return await pending;
    } finally {
      if (this.promisePendingUpdate === pending) this.promisePendingUpdate = undefined;
    }
  }

  async runStop<Result>(stop: () => Promise<Result>): Promise<Result> {
    const pending = this.awaitPendingStart().then(stop);
    this.promisePendingStop = pending;
    try {
      return await pending;
    } finally {
      if (this.promisePendingStop === pending) this.promisePendingStop = undefined;
    }
  }

  /** A connection that is closed leaves its pending steps without an end, and whoever waits for them. */
  private async untilReset<Result>(work: () => Promise<Result>): Promise<Result> {
    const { promise, abort } = createAbortableRequest(work, 'StartStopRunner');
    this.releases.add(abort);
    try {
      return await promise;
    } finally {
      this.releases.delete(abort);
    }
  }

  /** The outcome doesn't matter here. */
  private async awaitPendingStart(): Promise<void> {
    await Promise.allSettled([this.cancelableSendPresentation, this.promisePendingStart, this.promisePendingUpdate]);
  }

  /** A start under way learns it from its signal, and is the last one. */
  cancel(): void {
    this.startAbortController?.abort();
    this.cancelableSendPresentation?.stop();
    if (!this.promisePendingStart) this.cancelableSendPresentation?.cancel();
  }

  /** Whoever still waits learns that it was cancelled. */
  reset(): void {
    this.cancel();
    for (const release of this.releases) release();
    this.promisePendingStart = undefined;
    this.promisePendingUpdate = undefined;
    this.promisePendingStop = undefined;
    this.cancelableSendPresentation = undefined;
    this.startAbortController = undefined;
  }
}
