/*
 * Sends an INFO within an established call, or takes in a received one. Both ways store type and
 * body on the object and then hand it to the session's `newInfo`. For an own message the outcome
 * comes twice, as an event and through the promise of `send`.
 */
import { EventEmitter } from 'eventemitter3';

import { C } from '../constants';
import { InvalidStateError } from '../exceptions';
import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import type { RTCSession } from './rtcSession';
import { isEstablishedStatus } from './status';

export type InfoOptions = {
  extraHeaders?: readonly string[];
  /** Keeps the call up when the INFO goes astray. */
  noTerminateWhenError?: boolean;
};

/**
 * Emitted only when a reply arrives. Timeouts, transport and dialog errors show up in the promise
 * alone.
 */
export type OutcomeEvents = {
  succeeded: [event: { originator: 'remote'; response: IncomingResponse }];
  failed: [event: { originator: 'remote'; response: IncomingResponse }];
};

/** One message of any type within a call. */
export class Info extends EventEmitter<OutcomeEvents> {
  direction: 'outgoing' | 'incoming' | undefined;
  contentType = '';
  body: string | undefined;
  /**
   * Set for a received message; `send` leaves it undefined.
   */
  request: IncomingRequest | undefined;

  constructor(private readonly session: RTCSession) {
    super();
  }

  /** Resolves when the other side has accepted it. */
  async send(contentType: string, body?: string, options: InfoOptions = {}): Promise<void> {
    // As the method is async, the checks below reject the promise and do not throw to the caller
    // directly.
    this.direction = 'outgoing';
    if (!contentType) throw new TypeError('Not enough arguments');
    const { session } = this;
    if (!isEstablishedStatus(session.status)) throw new InvalidStateError(session.status);

    this.contentType = contentType;
    this.body = body;
    const extraHeaders = [...(options.extraHeaders ?? []), `Content-Type: ${contentType}`];
    // Comes before the request, so listeners can still subscribe to the outcome. A body they
    // change here is sent, but the Content-Type header is already fixed.
    session.newInfo({ originator: 'local', info: this });
    await this.#request(extraHeaders, options.noTerminateWhenError ? undefined : session);
  }

  /**
   * Without an `ender` an error only rejects; with one, the session is told first and can end the
   * call.
   */
  #request(extraHeaders: string[], ender: RTCSession | undefined): Promise<void> {
    return new Promise((resolve, reject) => {
      this.session.sendRequest(C.INFO, {
        extraHeaders,
        body: this.body,
        eventHandlers: {
          onSuccessResponse: (response) => {
            this.emit('succeeded', { originator: 'remote', response });
            resolve();
          },
          onErrorResponse: (error) => {
            const response = error as IncomingResponse;
            this.emit('failed', { originator: 'remote', response });
            // Both code and phrase must match: a 603 with another phrase gives the general error.
            const isDecline = response.status_code === 603 && response.reason_phrase === 'Decline';
            reject(new Error(isDecline ? 'Error decline with 603' : 'Error response'));
          },
          onTransportError: () => {
            ender?.onTransportError();
            reject(new Error('Transport response'));
          },
          onRequestTimeout: () => {
            ender?.onRequestTimeout();
            reject(new Error('Request timeout'));
          },
          onDialogError: () => {
            ender?.onDialogError();
            reject(new Error('Dialog error'));
          },
        },
      });
    });
  }

  /** It is answered before anybody has read it. */
  init_incoming(request: IncomingRequest): void {
    this.direction = 'incoming';
    this.request = request;
    request.reply(200);
    // Lower case makes comparing simple: `Text/Plain` becomes `text/plain`, and a missing header
    // an empty string.
    this.contentType = request.getHeader('content-type')?.toLowerCase() ?? '';
    this.body = request.body ?? undefined;
    this.session.newInfo({ originator: 'remote', info: this, request });
  }
}
