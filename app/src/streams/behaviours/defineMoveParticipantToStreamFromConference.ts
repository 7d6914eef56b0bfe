import { createDebugLogger } from '@pelora/features';

import type { StreamsStore } from '../contracts';

const MOVE_REQUEST = 'api:participant:move-request-to-stream';

type Inputs = {
  getConnection: () => { state: { hasCallActive(): boolean } } | undefined;
  hangUp: () => Promise<unknown>;
  streamsStore: Pick<StreamsStore, 'awaitStream'>;
  sipConnectorFacade: { on(name: typeof MOVE_REQUEST, listener: (event: { conference: string }) => void): () => void };
};

const debug = createDebugLogger('defineMoveParticipantToStreamFromConference');

/** When the server sends the user from a call to its stream: hangs up, and then opens it. Returns the end of that. */
export function defineMoveParticipantToStreamFromConference({
  getConnection,
  hangUp,
  streamsStore,
  sipConnectorFacade,
}: Inputs): () => void {
  let isDisposed = false;

  async function moveToStream(conference: string) {
    await hangUp();
    if (!isDisposed) streamsStore.awaitStream(conference);
  }
  const stopListening = sipConnectorFacade.on(MOVE_REQUEST, ({ conference }) => {
    if (!getConnection()?.state.hasCallActive()) return;
    moveToStream(conference).catch((error: unknown) => debug('moveToStream error', error));
  });
  return () => {
    isDisposed = true;
    stopListening();
  };
}
