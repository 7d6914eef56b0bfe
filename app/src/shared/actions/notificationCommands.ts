import { createDebugLogger } from '@pelora/features';
import { mapCommands } from '@pelora/notifications';

const logFailure = createDebugLogger('application: notification command').resolveDebugByMessage('failed');
const watched = new WeakSet<object>();

const isPromiseLike = (value: unknown): value is PromiseLike<unknown> =>
  (typeof value === 'function' || (typeof value === 'object' && value !== null)) &&
  'then' in value &&
  typeof value.then === 'function';

export function catchNotificationCommandFailure(value: unknown, isExpected = () => false): void {
  if (!isPromiseLike(value) || watched.has(value)) return;
  watched.add(value);
  value.then(undefined, (error: unknown) => {
    if (!isExpected()) logFailure(error);
  });
}

/** Takes what a notification command returned. Its failure is logged, and is no unhandled rejection. */
export function fireNotificationCommand<Result>(result: Result): Result {
  catchNotificationCommandFailure(result);
  return result;
}

/**
 * A copy of `tree` whose commands need not be awaited. Whoever does await one, a question say, still gets its failure. While
 * `hasEnded` says so, every command fails, and nobody has to read of it.
 */
export function wrapNotificationCommands<Tree>(tree: Tree, hasEnded?: () => boolean): Tree {
  return mapCommands(tree, (command) => (...parameters) => {
    const result = command(...parameters);
    catchNotificationCommandFailure(result, hasEnded);
    return result;
  }) as Tree;
}
