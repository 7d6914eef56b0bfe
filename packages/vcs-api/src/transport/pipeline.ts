import { type AbortableRequest, CancelableRequest, createCancelError } from '@pelora/async';

type Step = (previous: never) => AbortableRequest<unknown>;

const MODULE_NAME = 'AbortablePipeline';

/** Requests that follow one another, each begun with the result of the one before it. */
export class AbortablePipeline<Result> {
  #active: AbortableRequest<unknown> | undefined;
  /** Another one for each run, none after an abort. */
  #run: object | undefined;
  readonly #request = new CancelableRequest(() => this.#runSteps(), { moduleName: MODULE_NAME });

  constructor(private readonly steps: readonly Step[]) {}

  /** Aborts the run before it. */
  run(): Promise<Result> {
    this.abort();
    return this.#request.request();
  }

  /** `run` rejects at once with a cancel error, and the step under way is aborted. */
  abort(): void {
    this.#run = undefined;
    this.#request.cancelRequest();
    this.#active?.abort();
  }

  async #runSteps(): Promise<Result> {
    const run = {};
    this.#run = run;
    let result: unknown;
    for (const step of this.steps) {
      this.#active = step(result as never);
      // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
      result = await this.#active.promise;
      if (this.#run !== run) throw createCancelError(MODULE_NAME);
      this.#active = undefined;
    }
    return result as Result;
  }
}

/** Collects the steps of a pipeline. Of one builder only the newest run lives. */
export class PipelineBuilder<Result = void> {
  #running: AbortablePipeline<Result> | undefined;

  constructor(private readonly steps: readonly Step[] = []) {}

  /** A new builder with one more step. */
  pipe<Next>(step: (previous: Result) => AbortableRequest<Next>): PipelineBuilder<Next> {
    return new PipelineBuilder<Next>([...this.steps, step]);
  }

  async run(): Promise<Result> {
    this.abort();
    const pipeline = new AbortablePipeline<Result>(this.steps);
    this.#running = pipeline;
    try {
      return await pipeline.run();
    } finally {
      if (this.#running === pipeline) this.#running = undefined;
    }
  }

  abort(): void {
    this.#running?.abort();
  }
}
