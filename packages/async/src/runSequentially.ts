type Task<Result> = () => Promise<Result>;

export type SequentialResult<Result> = {
  success: Result[];
  errors: unknown[];
  /** Every result or failure, in order. */
  results: unknown[];
  /** The last task succeeded. */
  isSuccessful: boolean;
  /** The last task failed. */
  isError: boolean;
};

/**
 * Starts each task when the one before it has settled, and only if `canRun` allows it at that moment; a refused task
 * counts as failed. Never rejects. The first task starts within the call.
 */
export async function runSequentially<Result>(
  tasks: readonly Task<Result>[],
  canRun: (task: Task<Result>) => boolean = () => true,
): Promise<SequentialResult<Result>> {
  const outcome: SequentialResult<Result> = {
    success: [],
    errors: [],
    results: [],
    isSuccessful: false,
    isError: false,
  };
  for (const task of tasks) {
    try {
      if (!canRun(task)) throw createNotRunningError();
      const result = await task();
      outcome.success.push(result);
      outcome.results.push(result);
      outcome.isSuccessful = true;
    } catch (error) {
      outcome.errors.push(error);
      outcome.results.push(error);
      outcome.isSuccessful = false;
    }
    outcome.isError = !outcome.isSuccessful;
  }
  return outcome;
}

function createNotRunningError(): Error {
  return Object.assign(new Error('Promise was not running'), { id: 'ERROR_NOT_RUNNING', name: 'Not running' });
}
