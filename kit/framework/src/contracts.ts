/** What the caller of an action wants to hear of its run. */
export type Callbacks<R> = {
  onSuccess?(result: R): void;
  onError?(error: unknown): void;
  onFinally?(): void;
  onValidationError?(): void;
  onCanceled?(error: unknown): void;
};

export interface ExecutableAction<P, R> {
  execute(parameters: P, callbacks?: Callbacks<R>): void;
  canExecute(parameters: P): boolean;
  cancel(): void;
}

/** All that a screen sees of a store. */
export interface StorePublicApi<S, A> {
  state: S;
  executableActions: A;
  destroy(): void;
}
