import { watchReaction } from '@pelora/framework';

/** Keeps what `begin` starts going for as long as `holds` does, and no longer than the returned end. */
export function keepWhile(holds: () => boolean, begin: () => () => void): () => void {
  let end: (() => void) | undefined;
  const set = (isWanted: boolean) => {
    end?.();
    end = isWanted ? begin() : undefined;
  };
  const stopWatching = watchReaction(holds, set, { fireImmediately: true });
  return () => {
    stopWatching();
    set(false);
  };
}
