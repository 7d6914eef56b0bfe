import { createDebugLogger } from '@pelora/features';
import { reaction } from 'mobx';

import type { ConnectionState } from '../../connection';
import { isCancellation, runCallAction } from '../../shared';

/** Starts something for a connection, and hands each end of it to `own` at once. */
export type StartReactions = (connection: ConnectionState, own: (dispose: () => void) => void) => void;

const debug = createDebugLogger('new: ApplicationReactions');

/** Keeps what `start` begins running for as long as there is a connection to be had. Returns the end of it. */
export function runApplicationReactions(
  getReadyConnection: () => ConnectionState | undefined,
  start: StartReactions,
): () => void {
  const disposers: (() => void)[] = [];
  const disposeAll = () => {
    for (const dispose of disposers.splice(0).toReversed()) {
      try {
        dispose();
      } catch (error) {
        debug('cleanup failed', error);
      }
    }
  };
  const stopWatching = reaction(
    getReadyConnection,
    (connection) => {
      disposeAll();
      try {
        if (connection) start(connection, (dispose) => disposers.push(dispose));
      } catch (error) {
        disposeAll();
        debug('binding failed', error);
      }
    },
    { fireImmediately: true },
  );
  return () => {
    stopWatching();
    disposeAll();
  };
}

/** A registration belongs to the sign-in that it was made with. The first sign-in starts one by itself. */
export const restartOnNewToken = (
  { executableActions }: ConnectionState,
  { getRegularTokenId, mayRegister }: { getRegularTokenId: () => string | undefined; mayRegister: () => boolean },
): (() => void) =>
  reaction(getRegularTokenId, (tokenId, previous) => {
    if (tokenId === undefined || previous === undefined || !mayRegister()) return;
    runCallAction(executableActions.restartAutoConnect).catch((error: unknown) => {
      if (!isCancellation(error)) debug('restartAutoConnect failed', error);
    });
  });
