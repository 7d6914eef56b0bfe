import { createDebugLogger } from '@pelora/features';

import type { ConnectionPublicState } from '../../connection';
import { isSameNumber } from '../../shared';
import type { StreamsStore } from '../contracts';

const MOVE_REQUEST = 'api:participant:move-request-to-stream';

type Inputs = {
  getConnection: () =>
    { state: Pick<ConnectionPublicState, 'getRoom' | 'hasCallActive' | 'hasOutgoingOrConfirmedCall'> } | undefined;
  hangUp: () => Promise<unknown>;
  streamsStore: Pick<StreamsStore, 'allStreams' | 'awaitStream'>;
  serverApi: { requestStreams(call: object): Promise<readonly { number: string; hls: { src: string } }[]> };
  sipConnectorFacade: { on(name: typeof MOVE_REQUEST, listener: (event: { conference: string }) => void): () => void };
};

const debug = createDebugLogger('defineMoveParticipantToStreamFromConference');

/**
 * When the server sends the user from a call to its stream: hangs up, and then opens it. Anybody can claim to be the server,
 * so only a call that is broadcast is left. Returns the end of that.
 */
export function defineMoveParticipantToStreamFromConference({
  getConnection,
  hangUp,
  streamsStore,
  serverApi,
  sipConnectorFacade,
}: Inputs): () => void {
  let isDisposed = false;
  /** However often a stranger sends the command, the server is asked once at a time. */
  let isMoving = false;

  /** Its number as the server lists it, which alone opens it. */
  async function findBroadcast(conference: string) {
    const findIn = (streams: readonly { number: string }[]) =>
      streams.find(({ number }) => isSameNumber(number, conference))?.number;
    // The list may be older than the broadcast.
    const listed = findIn(streamsStore.allStreams);
    if (listed !== undefined) return listed;
    // One that has no address yet can't be watched, and nobody is to leave a call for nothing.
    return findIn((await serverApi.requestStreams({})).filter(({ hls }) => hls.src));
  }
  /** The server may have ended the call by itself. */
  function isInOtherCall(conference: string) {
    const state = getConnection()?.state;
    return state?.hasOutgoingOrConfirmedCall() === true && !isSameNumber(state.getRoom(), conference);
  }
  async function moveToStream(conference: string) {
    const broadcast = await findBroadcast(conference);
    if (broadcast === undefined || isDisposed || isInOtherCall(conference)) return;
    await hangUp();
    if (!isDisposed) streamsStore.awaitStream(broadcast);
  }
  const stopListening = sipConnectorFacade.on(MOVE_REQUEST, ({ conference }) => {
    const state = getConnection()?.state;
    if (isMoving || !state?.hasCallActive() || !isSameNumber(state.getRoom(), conference)) return;
    isMoving = true;
    moveToStream(conference)
      .catch((error: unknown) => debug('moveToStream error', error))
      .finally(() => (isMoving = false));
  });
  return () => {
    isDisposed = true;
    stopListening();
  };
}
