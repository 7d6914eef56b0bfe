/*
 * Stops the watching of a stream once either of two connections reports a call in progress.
 */
import { reaction } from 'mobx';

import type { StreamsStore } from '../contracts';

type Connection = { state: { hasCallInProgress(): boolean } };

/** One can't watch and call at once. Returns the end of it. */
export function deactivateStreamOnCall({
  streamsStore,
  userConnectionStateStore: user,
  sessionConnectionStateStore: session,
}: {
  streamsStore: Pick<StreamsStore, 'deactivateStream'>;
  userConnectionStateStore: Connection;
  sessionConnectionStateStore: Connection;
}): () => void {
  // A second call that begins during the first leaves the combined answer true, so the effect
  // doesn't run again.
  return reaction(
    () => user.state.hasCallInProgress() || session.state.hasCallInProgress(),
    (hasCall) => hasCall && streamsStore.deactivateStream(),
  );
}
