/*
 * Sends a REFER within a session and turns the notifications that come back into events.
 * `sendRefer` builds the headers and keeps the CSeq of the request in `id`; the session uses that
 * number to pick the subscriber for a NOTIFY and hands it to `receiveNotify`. There are two layers
 * of outcome: `requestSucceeded` and `requestFailed` concern the REFER itself, while `trying`,
 * `progress`, `accepted` and `failed` concern the call it asked for.
 */
import { EventEmitter } from 'eventemitter3';

import { C, causes, type Cause } from '../constants';
import { InvalidStateError } from '../exceptions';
import { Logger } from '../logger';
import { Grammar, type StatusLine } from '../messages/grammar';
import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import type { URI } from '../messages/uri';
import type { RTCSession } from './rtcSession';

const logger = new Logger('RTCSession:ReferSubscriber');

type ProgressEvent = { request: IncomingRequest; status_line: StatusLine };

export type ReferSubscriberEvents = {
  trying: [event: ProgressEvent];
  progress: [event: ProgressEvent];
  accepted: [event: ProgressEvent];
  failed: [event: ProgressEvent];
  requestSucceeded: [event: { response: IncomingResponse }];
  requestFailed: [event: { response: IncomingResponse | null; cause: Cause }];
  authenticated: [];
};

export type ReferOptions = {
  extraHeaders?: readonly string[];
  eventHandlers?: { [Name in keyof ReferSubscriberEvents]?: (...event: ReferSubscriberEvents[Name]) => void };
  /** A call of this user agent that the new one takes the place of. */
  replaces?: RTCSession;
};

/** Asks the other side to call somebody, and tells how that call gets on. */
export class ReferSubscriber extends EventEmitter<ReferSubscriberEvents> {
  /** CSeq of the REFER, by which its notifications are known. */
  id: number | undefined;

  constructor(private readonly session: RTCSession) {
    super();
  }

  sendRefer(target: URI, { extraHeaders = [], eventHandlers = {}, replaces }: ReferOptions = {}): void {
    logger.debug('sendRefer()');
    for (const [name, handler] of Object.entries(eventHandlers)) {
      // Handlers go on before the request is sent, so that they hear even an immediate failure.
      if (handler) this.on(name as keyof ReferSubscriberEvents, handler as () => void);
    }

    // The description travels inside a URI, so its separators are escaped:
    // `a@b;to-tag=2;from-tag=1` becomes `a%40b%3Bto-tag%3D2%3Bfrom-tag%3D1`.
    const replaced = replaces ? `?Replaces=${encodeURIComponent(describeDialog(replaces))}` : '';
    const headers = [...extraHeaders, `Refer-To: <${target.toString()}${replaced}>`];
    // A Referred-By from the caller wins, in whatever case its name is written.
    if (!extraHeaders.some((line) => /^referred-by:/i.test(line))) {
      const { scheme, user, host } = this.session.ua.configuration.uri;
      headers.push(`Referred-By: <${scheme}:${user}@${host}>`);
    }
    headers.push(`Contact: ${this.session.contact}`);

    const request = this.session.sendRequest(C.REFER, {
      extraHeaders: headers,
      eventHandlers: {
        onSuccessResponse: (response) => {
          logger.debug('REFER succeeded');
          this.emit('requestSucceeded', { response });
        },
        onErrorResponse: (response) => this.#fail(response as IncomingResponse, causes.REJECTED),
        onTransportError: () => this.#fail(null, causes.CONNECTION_ERROR),
        onRequestTimeout: () => this.#fail(null, causes.REQUEST_TIMEOUT),
        onDialogError: () => this.#fail(null, causes.DIALOG_ERROR),
        onAuthenticated: (repeated) => {
          // The repeated request has a CSeq of its own, and notifications will name that one; with
          // the old number they would not be matched.
          this.id = repeated.cseq;
          this.emit('authenticated');
        },
      },
    });
    this.id = request?.cseq;
  }

  #fail(response: IncomingResponse | null, cause: Cause): void {
    logger.debug('REFER failed');
    this.emit('requestFailed', { response, cause });
  }

  receiveNotify(request: IncomingRequest): void {
    logger.debug('receiveNotify()');
    if (!request.body) return;
    // Only the status line of the fragment counts, as in `SIP/2.0 180 Ringing`; whatever follows
    // it is ignored.
    const [firstLine = ''] = request.body.trim().split('\r\n', 1);
    const status_line = Grammar.parse(firstLine, 'Status_Line');
    if (!status_line) {
      logger.debug('receiveNotify() | error parsing NOTIFY body: "%s"', request.body);
      return;
    }
    const { status_code } = status_line;
    const isProvisional = status_code < 200;
    // 100 is trying, any other code below 200 progress, 200 to 299 accepted, and everything from
    // 300 failed.
    const name =
      status_code === 100 ? 'trying' : isProvisional ? 'progress' : status_code < 300 ? 'accepted' : 'failed';
    this.emit(name, { request, status_line });
  }
}

/** Names the call in a Replaces header, as its other side knows it. */
function describeDialog({ dialog, status }: RTCSession): string {
  if (!dialog) throw new InvalidStateError(status);
  const { call_id, local_tag, remote_tag } = dialog.id;
  // The tags are swapped because the header is read at the other end, where this side's remote tag
  // is the local one.
  return `${call_id};to-tag=${remote_tag};from-tag=${local_tag}`;
}
