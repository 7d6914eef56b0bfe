import { runCleanups } from '@pelora/async';
import { ReactionDisposers, watchReaction } from '@pelora/framework';

/** Runs `begin` each time `holds` turns true, and what that returned when it turns false or the watch ends. */
export function whileTrue(holds: () => boolean, begin: () => () => void, { fireImmediately = true } = {}): () => void {
  const begun = new ReactionDisposers();
  const stopWatching = watchReaction(
    holds,
    (isTrue) => {
      begun.unsubscribe();
      if (isTrue) begun.addDisposer(begin());
    },
    { fireImmediately },
  );
  return endAll(stopWatching, () => begun.unsubscribe());
}

export function endAll(...ends: (() => void)[]): () => void {
  return () => runCleanups(ends, 'CallMediaCoordinator clean-up failed');
}
