import type { ExecutableAction } from '@pelora/framework';

/** The outcome of one run as a value: its result, `{ error }`, or "refused". */
export function run<Parameters, Result>(action: ExecutableAction<Parameters, Result>, parameters: Parameters) {
  return new Promise<Result | { error: unknown } | 'refused'>((resolve) => {
    action.execute(parameters, {
      onSuccess: resolve,
      onError: (error) => resolve({ error }),
      onValidationError: () => resolve('refused'),
    });
  });
}

export const CANCELED = { error: { id: 'ERROR_CANCELED' } };
