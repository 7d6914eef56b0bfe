/** Does nothing without errors, throws a single one as it is, and several as one aggregate error with `message`. */
export function throwErrors(errors: readonly unknown[], message: string): void {
  if (errors.length === 1) throw errors[0];
  if (errors.length > 1) throw new AggregateError(errors, message);
}

/** Runs every clean-up in the given order, also after a failed one, and then throws what failed. */
export function runCleanups(cleanups: Iterable<() => void>, message: string): void {
  const errors: unknown[] = [];
  for (const cleanup of cleanups) {
    try {
      cleanup();
    } catch (error) {
      errors.push(error);
    }
  }
  throwErrors(errors, message);
}

/** Like `runCleanups`, for clean-ups that take time: each one waits for the one before it. */
export async function runAsyncCleanups(cleanups: Iterable<() => unknown>, message: string): Promise<void> {
  const errors: unknown[] = [];
  for (const cleanup of cleanups) {
    try {
      await cleanup();
    } catch (error) {
      errors.push(error);
    }
  }
  throwErrors(errors, message);
}
