import { reaction } from 'mobx';

import type { BindingsOwner } from './BindingsOwner';

type Options<Value> = {
  read: () => Value;
  effect: (value: Value) => void;
  fireImmediately?: boolean;
  onFailure?: () => void;
};
type Reading<Value> = { isActive: true; value: Value } | { isActive: false; value?: undefined };

/**
 * Follows a value while the application is active. Its first failure ends it: thrown at whoever creates the reaction when
 * it comes at once, and shown in the application's last report when it comes later.
 */
export function createGuardedReaction<Value>(
  owner: BindingsOwner,
  { read, effect, fireImmediately = false, onFailure }: Options<Value>,
): () => void {
  let current: symbol | undefined;
  let end = () => {};
  let failure: { error: unknown } | undefined;
  let isCreating = false;
  let isWanted = true;

  const dispose = () => {
    current = undefined;
    end();
  };
  const fail = (error: unknown) => {
    if (failure) return;
    failure = { error };
    try {
      onFailure?.();
    } finally {
      dispose();
      if (!isCreating) owner.reportError(error);
    }
  };
  const create = () => {
    const own = Symbol('reaction');
    current = own;
    isCreating = true;
    const off = reaction(
      (): Reading<Value> => (owner.isActive() ? { isActive: true, value: read() } : { isActive: false }),
      (reading) => {
        if (reading.isActive && owner.isActive() && !failure && current === own) effect(reading.value);
      },
      {
        fireImmediately,
        equals: (old, now) => old.isActive === now.isActive && Object.is(old.value, now.value),
        onError: fail,
      },
    );
    isCreating = false;
    end = off;
    if (current !== own) off(); // ended by its own first run
    if (failure) throw failure.error;
  };

  create();
  const removeHook = owner.onSuspend({
    suspend: dispose,
    // A pause wakes also what was ended during it.
    resume: () => {
      if (isWanted && !failure) create();
    },
  });
  return () => {
    isWanted = false;
    removeHook();
    dispose();
  };
}
