const ACTION_CANCELED = 'action canceled';

/**
 * The end of a question that the user didn't agree to, and of work that the store withdrew. It has no cancel id: the
 * application turns errors with that id into its own, and callers couldn't tell a refusal any more.
 */
export const createActionCanceledError = () => new Error(ACTION_CANCELED);

export const hasActionCanceledError = (error: unknown): boolean =>
  error instanceof Error && error.message === ACTION_CANCELED;
