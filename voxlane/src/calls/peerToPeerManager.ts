import { HEADER } from '../api/wire';
import type { CallEvents } from '../bus/callEvents';
import type { EventSource } from '../bus/eventSet';
import type { CallStateMachine } from './callStateMachine';

/**
 * Names the room of two parties to the server, each time a call is confirmed. Both sides come to the same name: the
 * caller, then the callee. The server answers with the room that the call is in fact in.
 */
export class PeerToPeerManager {
  subscribe({
    apiManager,
    connectionManager,
    callManager,
  }: {
    apiManager: { sendEnterRoom(headers: readonly string[]): Promise<void> };
    connectionManager: { getUser(): string | undefined };
    callManager: Pick<EventSource<CallEvents>, 'on'> & { stateMachine: CallStateMachine };
  }): void {
    callManager.on('confirmed', () => {
      const user = connectionManager.getUser();
      const { number, answer } = callManager.stateMachine.context.raw;
      if (!user || !number) return;
      const room = answer ? `p2p${number}to${user}` : `p2p${user}to${number}`;
      void apiManager.sendEnterRoom([
        `${HEADER.ENTER_ROOM}: ${room}`,
        `${HEADER.PARTICIPANT_NAME}: ${number}`,
        `${HEADER.IS_DIRECT_PEER_TO_PEER}: true`,
      ]);
    });
  }
}
