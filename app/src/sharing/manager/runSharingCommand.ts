/*
 * Turns the callbacks of store actions into promises, with a second form for callers that do not
 * wait for the result.
 */
import { createFeatureLogger } from '@pelora/features';
import type { ExecutableAction } from '@pelora/framework';

type Action<Parameters, Result> = Pick<ExecutableAction<Parameters, Result>, 'execute'>;

export const log = createFeatureLogger('MediaSharingManager');

/** Runs an action of the media devices store at once, and tells of its end. */
export function runSharingCommand<Parameters, Result>(
  action: Action<Parameters, Result>,
  parameters: NoInfer<Parameters>,
): Promise<Result> {
  return new Promise((onSuccess, onError) => {
    const onValidationError = () => onError(new Error('Media sharing command validation failed'));
    try {
      action.execute(parameters, { onSuccess, onError, onValidationError });
    } catch (cause) {
      // An Error passes unchanged, and anything else that is thrown becomes the cause of a new
      // Error, so a catch of a synchronous failure gets an Error.
      onError(cause instanceof Error ? cause : new Error('Media sharing command failed', { cause }));
    }
  });
}

/**
 * Returns before the outcome is known, and a failure goes only to the log.
 */
export function runLogged<Parameters>(action: Action<Parameters, unknown>, parameters: NoInfer<Parameters>): void {
  runSharingCommand(action, parameters).catch((error: unknown) => log('command failed', error));
}
