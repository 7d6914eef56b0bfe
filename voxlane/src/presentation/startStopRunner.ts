import { repeatCalls, type RepeatCallsOptions, type RepeatedCalls } from '@pelora/async';

type Start<Result> = (signal: AbortSignal) => Promise<Result>;

/** Keeps the start and the stop of one thing apart: a stop waits for the start under way to settle. */
export class StartStopRunner {
  private promisePendingStart: Promise<unknown> | undefined;
  private promisePendingStop: Promise<unknown> | undefined;
  private cancelableSendPresentation: RepeatedCalls<unknown> | undefined;
  private startAbortController: AbortController | undefined;

  get isStartPending(): boolean {
    return this.startAbortController !== undefined || this.promisePendingStart !== undefined;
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

  async runStart<Result>(start: () => Promise<Result>): Promise<Result> {
    const pending = start();
    this.promisePendingStart = pending;
    try {
      return await pending;
    } finally {
      if (this.promisePendingStart === pending) this.promisePendingStart = undefined;
    }
  }

  /** Its outcome doesn't matter here. */
  async awaitPendingStart(): Promise<void> {
    await (this.cancelableSendPresentation ?? this.promisePendingStart)?.catch(() => {});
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

  /** A start under way learns it from its signal, and is the last one. */
  cancel(): void {
    this.startAbortController?.abort();
    this.cancelableSendPresentation?.stop();
    if (!this.promisePendingStart) this.cancelableSendPresentation?.cancel();
  }

  /** Forgets what is pending without ending it. */
  clearPending(): void {
    this.promisePendingStart = undefined;
    this.promisePendingStop = undefined;
    this.cancelableSendPresentation = undefined;
    this.startAbortController = undefined;
  }

  reset(): void {
    this.cancel();
    this.clearPending();
  }
}
