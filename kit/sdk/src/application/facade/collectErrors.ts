import type { Callbacks } from '@pelora/framework';

/** Runs every step, also after a failed one, and returns what failed. */
export function collectErrors(steps: Iterable<() => void>): unknown[] {
  const errors: unknown[] = [];
  for (const step of steps) {
    try {
      step();
    } catch (error) {
      errors.push(error);
    }
  }
  return errors;
}

/** Runs an action that ends at once, and throws what it reports. */
export function executeNow(execute: (callbacks: Callbacks<unknown>) => void): void {
  let failure: { error: unknown } | undefined;
  const fail = (error: unknown) => {
    failure ??= { error };
  };
  execute({ onError: fail, onValidationError: () => fail(new Error('AppSettings binding validation failed')) });
  if (failure) throw failure.error;
}

export function throwAggregate(errors: readonly unknown[], message: string): void {
  if (errors.length > 0) throw new AggregateError(errors, message);
}
