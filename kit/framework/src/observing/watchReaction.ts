import { compareIdentity, compareShallow, compareStructural, reaction } from 'mobx';

const comparers = { identity: compareIdentity, shallow: compareShallow, structural: compareStructural };

export type WatchOptions = {
  /** What counts as a change; by default another identity. */
  compare?: keyof typeof comparers;
  fireImmediately?: boolean;
  onError?: (error: unknown) => void;
};

/** Runs `effect` with the new and the previous value each time the observed value changes. Returns the end of it. */
export function watchReaction<Value>(
  expression: () => Value,
  effect: (value: Value, previous: Value | undefined) => void,
  { compare = 'identity', ...options }: WatchOptions = {},
): () => void {
  return reaction(expression, (value, previous) => effect(value, previous), { ...options, equals: comparers[compare] });
}
