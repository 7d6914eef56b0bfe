/** What the caller of an action wants to hear of its run. */
export type Callbacks<Result = void> = {
  onSuccess?(result: Result): void;
  onError?(error: unknown): void;
  onFinally?(): void;
  /** The action may not run now; nothing was started. */
  onValidationError?(): void;
  /** Only single-flight actions tell: the run was cancelled, or a newer one took its place. */
  onCanceled?(error: unknown): void;
};

export interface ExecutableAction<Parameters = void, Result = void> {
  execute(parameters: Parameters, callbacks?: Callbacks<Result>): void;
  canExecute(parameters: Parameters): boolean;
  cancel(): void;
}

/** An action whose runs can be cancelled one by one. */
export interface OperationAction<Parameters = void, Result = void> extends ExecutableAction<Parameters, Result> {
  /** Starts one run and returns the function that cancels this run alone. */
  executeOperation(parameters: Parameters, callbacks?: Callbacks<Result>): () => void;
}

/** All that a screen sees of a store. */
export interface StorePublicApi<State = unknown, Actions = unknown> {
  state: State;
  executableActions: Actions;
  destroy(): void;
}

/**
 * What a store hands to the factories of its parts. Each kind of part gets what was made before it, so a part names only
 * the members that it needs:
 *
 *     type ProfileContext = { instance: Instance<typeof ProfileModel>; dependencies: ProfileDependencies };
 *     class RenameProfile extends SyncExecutableAction<ProfileContext, { name: string }> {}
 */
export type StoreContext = {
  instance?: unknown;
  dependencies?: unknown;
  strategies?: unknown;
  guards?: unknown;
  services?: unknown;
  executableActions?: unknown;
};
