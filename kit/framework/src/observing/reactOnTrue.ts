import { reaction } from 'mobx';

export type PredicateReactionOptions = {
  /** Acts on the value found at the start too. */
  fireImmediately?: boolean;
  /** Gets what the predicate or the effect throws; without it the failure is only logged. */
  onError?: (error: unknown) => void;
};

/** Runs `effect` each time `predicate` turns true. Returns the end of it. */
export function reactOnTrue(
  predicate: () => boolean,
  effect: () => void,
  options: PredicateReactionOptions = {},
): () => void {
  return togglePredicateReaction(predicate, effect, () => {}, options);
}

/** Runs `onTrue` each time `predicate` turns true and `onFalse` each time it turns false. Returns the end of it. */
export function togglePredicateReaction(
  predicate: () => boolean,
  onTrue: () => void,
  onFalse: () => void,
  options: PredicateReactionOptions = {},
): () => void {
  return reaction(predicate, (holds) => (holds ? onTrue() : onFalse()), options);
}
