import { CancelableRequest, createAbortableRequest, type AbortableRequest } from '@pelora/async';
import { OperationRelevance } from '@pelora/framework';
import { noop } from '@pelora/utils';

import { runCleanup } from '../../failures';

/** Runs the stages of one piece of work, and can abort the one that is running. */
export class StageRequester {
  private stage: AbortableRequest<unknown> | undefined;

  /** `checkCancellation` throws once the caller's work is superseded. */
  async request<Result>(makeStage: () => AbortableRequest<Result>, checkCancellation: () => void): Promise<Result> {
    checkCancellation();
    const stage = makeStage();
    try {
      // Starting the stage may itself have superseded the work.
      checkCancellation();
    } catch (error) {
      stage.promise.catch(noop);
      runCleanup(() => stage.abort());
      throw error;
    }
    this.stage = stage;
    try {
      const result = await stage.promise;
      checkCancellation();
      return result;
    } finally {
      if (this.stage === stage) this.stage = undefined;
    }
  }

  abort(): void {
    const { stage } = this;
    this.stage = undefined;
    runCleanup(() => stage?.abort());
  }
}

/** A single-flight request that also aborts the work of the run it cancels. */
export function createRestartingRequester<Argument, Result>(target: (argument: Argument) => AbortableRequest<Result>) {
  let stage: AbortableRequest<Result> | undefined;
  return new CancelableRequest(
    (argument: Argument) => {
      stage = target(argument);
      return stage.promise;
    },
    { afterCancelRequest: () => runCleanup(() => stage?.abort()) },
  );
}

/** Runs jobs of several stages; a new job cancels the one before it. */
export class LatestRequestRunner {
  private readonly relevance = new OperationRelevance();
  private readonly stages = new StageRequester();
  private active: AbortableRequest<unknown> | undefined;
  readonly requestStage = this.stages.request.bind(this.stages);

  start<Argument, Result>(
    job: (argument: Argument, checkCancellation: () => void) => Promise<Result>,
    argument: Argument,
  ): AbortableRequest<Result> {
    this.cancel();
    const operationId = this.relevance.startOperation();
    const request = createAbortableRequest(() => job(argument, () => this.relevance.checkCancellation(operationId)));
    this.active = request;
    return {
      promise: request.promise.finally(() => {
        if (this.active === request) this.active = undefined;
      }),
      abort: () => {
        if (this.active === request) this.cancel();
      },
    };
  }

  cancel(): void {
    this.relevance.cancelOperations();
    const { active } = this;
    this.active = undefined;
    active?.abort();
    this.stages.abort();
  }
}
