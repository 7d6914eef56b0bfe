import type { IncomingRequest } from '../messages/incomingMessage';
import { NO_ANSWER_TIMEOUT } from './incomingCall';
import type { RTCSession } from './rtcSession';

/** Somebody else wants to take the place of the other side. A listener of "replaces" decides, or nobody does in time. */
export function receiveReplacement(
  session: RTCSession,
  request: IncomingRequest,
  createSession: () => RTCSession,
): void {
  const timer = setTimeout(() => request.reply(480), NO_ANSWER_TIMEOUT);
  session.emit('replaces', {
    request,
    accept: (initCallback?: (created: RTCSession) => void) => {
      if (!session.isEstablished()) return false;
      clearTimeout(timer);
      const created = createSession();
      created.on('confirmed', () => !session.isEnded() && session.terminate());
      initCallback?.(created);
      created.init_incoming(request);
      return true;
    },
    reject: () => {
      clearTimeout(timer);
      request.reply(486);
    },
  });
}
