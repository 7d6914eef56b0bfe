/*
 * Builds a request outside any call, sends it, and turns its final answer, a timeout or a lost
 * connection into a "succeeded" or "failed" event. The base class checks the target, attaches the
 * listeners and returns a sender that has not sent yet, so that each subclass decides what happens
 * before sending. Callbacks from the sender lead back into the events. A challenge for credentials
 * is handled inside the sender and shows up here only when it could not be answered.
 */
import { EventEmitter } from 'eventemitter3';

import type { Originator } from '../callSession';
import { C, causeOfStatusCode, causes, type Cause } from '../constants';
import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import { OutgoingRequest } from '../messages/outgoingRequest';
import type { URI } from '../messages/uri';
import type { UserAgentServices } from '../userAgentServices';
import { RequestSender } from './requestSender';

/** Only an answer of the server gives the originator "remote"; silence and a lost connection are the system's. */
export type StandaloneRequestFailure = { originator: Originator; response: IncomingResponse | null; cause: Cause };

type StandaloneRequestEvents = {
  succeeded: [event: { originator: 'remote'; response: IncomingResponse }];
  failed: [event: StandaloneRequestFailure];
};

export type StandaloneRequestOptions = {
  extraHeaders?: readonly string[];
  contentType?: string;
  eventHandlers?: { [Name in keyof StandaloneRequestEvents]?: (...event: StandaloneRequestEvents[Name]) => void };
  /** Milliseconds to the end of the patience; 32 s when absent. */
  timeout?: number;
};

/** A request outside any call, and its one outcome. */
class StandaloneRequest extends EventEmitter<StandaloneRequestEvents> {
  /**
   * Unset until prepare() or init_incoming() runs. When the server asks for credentials, the
   * sender goes on with a clone, so this stays the first request, without credentials and with the
   * lower CSeq.
   */
  request: OutgoingRequest | IncomingRequest | undefined;

  constructor(
    protected readonly ua: UserAgentServices,
    private readonly method: string,
    private readonly defaultContentType: string,
  ) {
    super();
  }

  protected prepare(
    target: string | URI,
    body: string | null | undefined,
    options: StandaloneRequestOptions,
    ownHeaders: string[],
  ): RequestSender {
    // Both checks of the target come first, so a call that throws here leaves no listeners behind.
    if (target === undefined) throw new TypeError('Not enough arguments');
    const uri = this.ua.normalizeTarget(target);
    if (!uri) throw new TypeError(`Invalid target: ${target.toString()}`);
    // Listeners must be attached before the sender exists: on a closed user agent its constructor
    // reports a transport error at once, and "failed" is then emitted from within prepare().
    const { succeeded, failed } = options.eventHandlers ?? {};
    if (succeeded) this.on('succeeded', succeeded);
    if (failed) this.on('failed', failed);

    const headers = [...(options.extraHeaders ?? []), ...ownHeaders];
    // An empty string counts as no body: it gets no Content-Type, and null goes into the request.
    if (body) headers.push(`Content-Type: ${options.contentType ?? this.defaultContentType}`);
    const request = new OutgoingRequest(this.method, uri, this.ua, {}, headers, body || null);
    this.request = request;
    return new RequestSender(this.ua, request, {
      requestTimeout: options.timeout,
      onRequestTimeout: () => this.#fail('system', null, causes.REQUEST_TIMEOUT),
      onTransportError: () => this.#fail('system', null, causes.CONNECTION_ERROR),
      onReceiveResponse: (response) => {
        // Provisional answers emit nothing, nor does an answer without a code, which counts as 0.
        // So 180 is passed over, 204 succeeds and 404 fails with the cause for its code.
        const code = response.status_code ?? 0;
        if (code >= 300) this.#fail('remote', response, causeOfStatusCode(code));
        else if (code >= 200) this.emit('succeeded', { originator: 'remote', response });
      },
    });
  }

  #fail(originator: Originator, response: IncomingResponse | null, cause: Cause): void {
    this.emit('failed', { originator, response, cause });
  }
}

/** Asks a peer what it can do, or merely whether it is there. */
export class Options extends StandaloneRequest {
  constructor(ua: UserAgentServices) {
    super(ua, C.OPTIONS, 'application/sdp');
  }

  send(target: string | URI, body?: string | null, options: StandaloneRequestOptions = {}): void {
    const contact = `Contact: ${this.ua.contact.toString()}`;
    this.prepare(target, body, options, [contact, 'Accept: application/sdp']).send();
  }
}

/** A text to or from somebody, without a call. */
export class Message extends StandaloneRequest {
  constructor(ua: UserAgentServices) {
    super(ua, C.MESSAGE, 'text/plain');
  }

  /** `announce` runs before the text leaves. */
  send(target: string | URI, body: string, options: StandaloneRequestOptions, announce: () => void): void {
    // An invalid target throws here, before `announce` runs; when it does run, `request` is
    // already set.
    const sender = this.prepare(target, body, options, []);
    announce();
    sender.send();
  }

  init_incoming(request: IncomingRequest): void {
    this.request = request;
  }
}
