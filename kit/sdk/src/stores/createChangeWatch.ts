import { watchReaction } from '@pelora/framework';

/**
 * Watches a value again and again, and acts on each change of it, also on one that nobody was watching. The first value
 * ever seen is only remembered.
 */
export function createChangeWatch<Value>() {
  let last: { value: Value } | undefined;
  return (read: () => Value, effect: (value: Value) => void, onError: (error: unknown) => void): (() => void) =>
    watchReaction(
      read,
      (value) => {
        const hasChanged = last !== undefined && last.value !== value;
        last = { value };
        if (hasChanged) effect(value);
      },
      { fireImmediately: true, onError },
    );
}
