import type { AbortableRequest } from '@pelora/async';

import { RetryReaction, type RetryReactionOptions } from './RetryReaction';

/** The model is a synced data model or a form; the store factory maps `getData` to its own operation. */
export type SyncWithRetryContext = {
  instance: {
    readonly isSaveInProgress?: boolean;
    setSyncInProgress(): void;
    setSyncRetry(): void;
    setSyncError(): void;
    fill(state: never, dependentData?: never): void;
  };
  dependencies: { serverApi: { getData(): AbortableRequest<SyncedData> } };
};
export type SyncedData<State = unknown, DependentData = unknown> = {
  state: State;
  /** What the state's fields choose from, for instance. */
  dependentData?: DependentData;
};
type DataOf<Context extends SyncWithRetryContext> =
  ReturnType<Context['dependencies']['serverApi']['getData']> extends AbortableRequest<infer Data> ? Data : never;

export type SyncWithRetryOptions<Data> = RetryReactionOptions & {
  /** Hands on what the server pushes once the data is loaded. Returns the end of the subscription. */
  subscribeData?: (write: (data: Data) => void) => () => void;
};

/** Loads a model's data, tries again after a failure, and then follows what the server pushes. */
export class SyncWithRetryReaction<Context extends SyncWithRetryContext> extends RetryReaction<Context> {
  private readonly requestRelevance = this.createOperationRelevance();
  private readonly subscribeData: SyncWithRetryOptions<DataOf<Context>>['subscribeData'];
  private unsubscribe?: () => void;
  private abort?: () => void;

  constructor(context: Context, { subscribeData, ...retryOptions }: SyncWithRetryOptions<DataOf<Context>> = {}) {
    super(context, retryOptions);
    this.subscribeData = subscribeData;
  }

  protected run(): () => void {
    this.endSubscription();
    this.instance.setSyncInProgress();
    this.requestData();
    return () => {
      this.debug('Aborted sync');
      this.cancelRetryRequest();
      this.endSubscription();
      this.abortRequest();
    };
  }

  /** For subclasses that write the data in another way. */
  protected writeFunction(data: DataOf<Context>): void {
    const { state, dependentData } = data as SyncedData;
    this.instance.fill(state as never, dependentData as never);
  }

  /** For subclasses that leave some failures out, cancellations for instance. */
  protected handleError(error: unknown): void {
    this.debug('error:', error);
    if (this.hasMaxedRetryCounter()) {
      this.instance.setSyncError();
      this.resetRetryCounter();
      return;
    }
    const requestId = this.requestRelevance.getCurrentOperationId();
    this.instance.setSyncRetry();
    // Whoever reacts to the retry state may have restarted the reaction.
    if (!this.requestRelevance.hasCurrent(requestId)) return;
    this.incrementRetryCounter();
    this.requestRetry(() => this.requestData());
  }

  private handleSuccess(data: DataOf<Context>): void {
    const requestId = this.requestRelevance.getCurrentOperationId();
    // The data itself stays out of the log: it may hold a PIN.
    this.debug('success');
    this.resetRetryCounter();
    this.writeFunction(data);
    // Whoever reacts to the new data may have restarted the reaction.
    if (!this.requestRelevance.hasCurrent(requestId)) return;
    this.endSubscription();
    this.unsubscribe = this.subscribeData?.((pushed) => {
      if (!this.instance.isSaveInProgress) this.writeFunction(pushed);
    });
  }

  private requestData(): void {
    this.abortRequest();
    void this.load(this.requestRelevance.getCurrentOperationId());
  }

  private async load(requestId: number): Promise<void> {
    const hasCurrent = () => this.requestRelevance.hasCurrent(requestId);
    try {
      const { promise, abort } = this.dependencies.serverApi.getData() as AbortableRequest<DataOf<Context>>;
      this.abort = abort;
      const data = await promise;
      if (hasCurrent()) this.handleSuccess(data);
    } catch (error) {
      if (hasCurrent()) this.handleError(error);
    }
  }

  private abortRequest(): void {
    this.requestRelevance.cancelOperations();
    this.abort?.();
  }

  private endSubscription(): void {
    this.unsubscribe?.();
    this.unsubscribe = undefined;
  }
}
