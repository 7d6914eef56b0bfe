import { createAbortableRequest, type AbortableRequest } from '@pelora/async';
import { createOperationCanceledError } from '@pelora/framework';
import { when } from 'mobx';

/** Runs one chain of steps at a time. A chain that is cancelled rejects at once, and learns of it through its signal. */
export class LatestRequest {
  private current?: AbortController;

  /** `onChange` hears whether a chain is under way. */
  constructor(private readonly onChange?: (isUnderWay: boolean) => void) {}

  start<Result>(chain: (signal: AbortSignal) => Promise<Result>): AbortableRequest<Result> {
    this.cancel();
    const own = new AbortController();
    this.setCurrent(own);
    const request = createAbortableRequest(() => chain(own.signal), 'CallMediaCoordinator');
    own.signal.addEventListener('abort', request.abort);
    const ifCurrent = (step: () => void) => () => {
      if (this.current === own) step();
    };
    return {
      promise: request.promise.finally(ifCurrent(() => this.setCurrent(undefined))),
      abort: ifCurrent(() => this.cancel()),
    };
  }

  cancel(): void {
    const cancelled = this.current;
    if (!cancelled) return;
    this.setCurrent(undefined);
    cancelled.abort(createOperationCanceledError());
  }

  private setCurrent(chain: AbortController | undefined): void {
    this.current = chain;
    this.onChange?.(chain !== undefined);
  }
}

/** One step of such a chain: it doesn't begin after an abort, and an abort while it runs calls `cancel`. */
export async function runStep<Result>(
  signal: AbortSignal,
  run: () => Promise<Result>,
  cancel: () => void,
): Promise<Result> {
  signal.throwIfAborted();
  signal.addEventListener('abort', cancel);
  try {
    return await run();
  } finally {
    signal.removeEventListener('abort', cancel);
  }
}

export async function waitUntil(holds: () => boolean, signal: AbortSignal): Promise<void> {
  await when(holds, { signal }).finally(() => signal.throwIfAborted());
}
