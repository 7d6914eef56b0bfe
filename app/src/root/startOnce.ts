/*
 * Turns the coordinator's callback-style start into a promise that concurrent callers share. A
 * start that fails rejects for all of them and leaves the way open for another.
 */
import type { CallMediaCoordinator } from '../call-media';

type Coordinator = {
  state: Pick<CallMediaCoordinator['state'], 'hasStarted'>;
  executableActions: { start: Pick<CallMediaCoordinator['executableActions']['start'], 'execute'> };
};

/** Gives a function that starts the coordinator unless it runs, or is being started. */
export function startOnce(requireCoordinator: () => Coordinator): () => Promise<void> {
  // Set only while a start is under way. finally() clears it on success and on failure alike.
  let pending: Promise<void> | undefined;
  return () => {
    const { state, executableActions } = requireCoordinator();
    if (state.hasStarted()) return Promise.resolve();
    pending ??= new Promise<void>((resolve, reject) => {
      executableActions.start.execute(undefined, {
        onSuccess: () => resolve(),
        onError: reject,
        onCanceled: reject,
        onValidationError: () => reject(new Error('CallMediaCoordinator cannot start')),
      });
    }).finally(() => (pending = undefined));
    return pending;
  };
}
