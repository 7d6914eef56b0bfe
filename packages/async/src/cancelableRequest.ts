import { startPromise } from './abortableRequest';
import { createCancelError } from './cancelError';

export type CancelableRequestOptions<Result> = {
  /** Names the owner in the cancel error. */
  moduleName?: string;
  /** Runs after a cancellation. The target's own work goes on: release here what it may still deliver. */
  afterCancelRequest?: (basePromise: Promise<Result>) => void;
};

type Run<Result> = { promise?: Promise<Result>; cancel?: () => void };

/**
 * Wraps an asynchronous function of whose calls only the newest counts: a new `request` cancels the one still pending.
 * Its caller gets the cancel error at once, while the work that the function began goes on unheard.
 */
export class CancelableRequest<Parameters extends unknown[], Result> {
  #run: Run<Result> | undefined;
  #canceled = false;

  constructor(
    private readonly target: (...parameters: Parameters) => Promise<Result>,
    private readonly options: CancelableRequestOptions<Result> = {},
  ) {}

  /** A request is pending. */
  get requested(): boolean {
    return this.#run !== undefined;
  }

  /** The newest request was cancelled. */
  get canceled(): boolean {
    return this.#canceled;
  }

  /** What the caller of the pending request waits for. */
  get cancelablePromise(): Promise<Result> | undefined {
    return this.#run?.promise;
  }

  request(...parameters: Parameters): Promise<Result> {
    this.cancelRequest();
    const run: Run<Result> = {};
    this.#run = run;
    this.#canceled = false;
    const basePromise = startPromise(() => this.target(...parameters));
    const promise = new Promise<Result>((resolve, reject) => {
      const forget = () => {
        if (this.#run === run) this.#run = undefined;
      };
      run.cancel = () => {
        reject(createCancelError(this.options.moduleName, basePromise));
        this.options.afterCancelRequest?.(basePromise);
      };
      basePromise.then(
        (result) => {
          forget();
          resolve(result);
        },
        (error: unknown) => {
          forget();
          reject(error);
        },
      );
    });
    run.promise = promise;
    // The target itself may have cancelled the request, or made a newer one.
    if (this.#run !== run) run.cancel?.();
    return promise;
  }

  /** Does nothing when no request is pending. */
  cancelRequest(): void {
    const run = this.#run;
    if (!run) return;
    this.#run = undefined;
    this.#canceled = true;
    run.cancel?.();
  }
}
