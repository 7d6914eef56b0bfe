import { OperationRelevance } from '@pelora/framework';

import { runCleanup } from '../../failures';
import type { UserMediaPort } from '../../ports';

/** One call, answer or redial attempt, from its start until it is cancelled, superseded or over. */
export type CallGeneration = {
  isActive(): boolean;
  /** The call didn't come about: closes it, if it is still the current one. */
  close(): void;
  /** `effect`, for as long as this is the current call. */
  whileActive<Values extends unknown[]>(effect: (...values: Values) => void): (...values: Values) => void;
  /** Closes the call, and runs `callback` once the camera is let go, unless another call has begun by then. */
  atEnd(callback: () => void): () => void;
};

/** Tells the current call from earlier ones. The server's commands and the camera belong to the current one. */
export class CallLifecycle {
  private readonly relevance = new OperationRelevance();

  constructor(
    private readonly streamRequester: UserMediaPort['mediaStreamForCallRequester'],
    private readonly stopServerControl: () => void,
  ) {}

  begin(): CallGeneration {
    this.close();
    const generation = this.relevance.startOperation();
    const isActive = () => this.relevance.hasCurrent(generation);
    return {
      isActive,
      close: () => {
        if (isActive()) this.close();
      },
      whileActive:
        (effect) =>
        (...values) => {
          if (isActive()) effect(...values);
        },
      atEnd: (callback) => () => {
        if (!isActive()) return;
        this.invalidate();
        const closed = this.relevance.getCurrentOperationId();
        this.releaseStream(() => {
          if (this.relevance.hasCurrent(closed)) callback();
        });
      },
    };
  }

  /** Leaves the stream to a call that is still up. */
  invalidate(): void {
    this.relevance.cancelOperations();
    this.stopServerControl();
  }

  close(): void {
    this.invalidate();
    this.releaseStream();
  }

  releaseStream(onFinally?: () => void): void {
    runCleanup(() => this.streamRequester.cancelRequest({ onFinally }));
  }
}
