/*
 * Sends NOTIFY requests on the session about a referred call, beginning with 100 as soon as the
 * notifier is made. Each carries a status line as its body and the CSeq of the REFER as its event
 * id. After an error response nothing more is sent.
 */
import { C } from '../constants';
import { Logger } from '../logger';
import type { RTCSession } from './rtcSession';

const logger = new Logger('RTCSession:ReferNotifier');

const EVENT_TYPE = 'refer';
const BODY_TYPE = 'message/sipfrag;version=2.0';
const EXPIRES = 300;

/** Tells who sent a REFER how the call that it asked for gets on. */
export class ReferNotifier {
  #isActive = true;

  constructor(
    private readonly session: RTCSession,
    /** CSeq of the REFER. */
    private readonly id: number,
    private readonly expires = EXPIRES,
  ) {
    this.notify(100);
  }

  notify(code: number, reason?: string | null): void {
    logger.debug('notify()');
    if (!this.#isActive) return;
    const phrase = reason || (C.REASON_PHRASE[code] ?? '');
    // 180 gives `active;expires=300`, while 200 or 603 ends the subscription.
    const state = code >= 200 ? 'terminated;reason=noresource' : `active;expires=${this.expires}`;
    this.session.sendRequest(C.NOTIFY, {
      extraHeaders: [
        `Event: ${EVENT_TYPE};id=${this.id}`,
        `Subscription-State: ${state}`,
        `Content-Type: ${BODY_TYPE}`,
      ],
      body: `SIP/2.0 ${code} ${phrase}`,
      eventHandlers: {
        onErrorResponse: () => {
          this.#isActive = false;
        },
      },
    });
  }
}
