import { C, causeOfStatusCode, causes, type Cause } from '../constants';
import { Logger } from '../logger';
import type { IncomingResponse } from '../messages/incomingMessage';
import type { NameAddrHeader } from '../messages/nameAddrHeader';
import { createCallId, OutgoingRequest } from '../messages/outgoingRequest';
import { URI } from '../messages/uri';
import { RequestSender } from '../requests/requestSender';
import { LONGEST_TIMER } from '../transactions/timers';
import type { UserAgentServices } from '../userAgentServices';
import { newTag } from '../utils';

const logger = new Logger('Registrator');

/** The outcome of a REGISTER. Without an answer of the server `response` is null. */
export type RegistrationEvent = { response: IncomingResponse | null; cause: Cause | null };

export type RegistrationListener = {
  registered(event: { response: IncomingResponse }): void;
  unregistered(event: RegistrationEvent): void;
  registrationFailed(event: RegistrationEvent): void;
};

/** A REGISTER on its way. A later one takes its place, and its answer is then no news any more. */
type Exchange = { kind: 'register' | 'refresh' | 'unregister' };

/** Time before the next REGISTER, in ms: early enough to try again before the server forgets, and not with everybody. */
export function refreshDelay(expires: number, random = Math.random()): number {
  return Math.min(Math.max(expires * (0.5 + 0.25 * random), 1) * 1000, LONGEST_TIMER);
}

/** Keeps the server informed of where this user agent can be reached. */
export class Registrator {
  #isRegistered = false;
  #exchange: Exchange | undefined;
  #refreshTimer: ReturnType<typeof setTimeout> | undefined;
  #extraHeaders: readonly string[] = [];
  #expires: number;
  #cseq = 0;
  readonly #callId: string;
  readonly #fromTag = newTag();
  readonly #instanceId = crypto.randomUUID();

  constructor(
    private readonly ua: UserAgentServices,
    private readonly listener: RegistrationListener,
  ) {
    this.#expires = ua.configuration.register_expires;
    this.#callId = createCallId(ua);
  }

  get registered(): boolean {
    return this.#isRegistered;
  }

  /** Header lines for every REGISTER from now on. */
  setExtraHeaders(extraHeaders: readonly string[]): void {
    this.#extraHeaders = [...extraHeaders];
  }

  register(): void {
    if (this.#exchange?.kind === 'register') {
      logger.debug('Register request in progress...');
      return;
    }
    // Whoever waits for the end of the old registration goes on now; the new one comes after it anyway.
    if (this.#exchange?.kind === 'unregister') this.#finishUnregister(null, null);
    this.#sendRegister('register');
  }

  /** "unregistered" follows in any case, also when there is nothing to end. */
  unregister(): void {
    if (this.#exchange?.kind === 'unregister') return;
    clearTimeout(this.#refreshTimer);
    if (!this.#isRegistered && !this.#exchange) {
      logger.debug('already unregistered');
      this.#finishUnregister(null, null);
      return;
    }
    this.#isRegistered = false;
    this.#send({ kind: 'unregister' }, 0, {
      succeeded: (response) => this.#finishUnregister(response, null),
      failed: (response, cause) => this.#finishUnregister(response, cause),
    });
  }

  #finishUnregister(response: IncomingResponse | null, cause: Cause | null): void {
    this.#exchange = undefined;
    this.#isRegistered = false;
    // These lead here by way of the registration.
    this.ua.contact.pub_gruu = null;
    this.ua.contact.temp_gruu = null;
    this.listener.unregistered({ response, cause });
  }

  /** The connection is gone, and with it the server's way to this user agent. */
  handleDisconnect(): void {
    clearTimeout(this.#refreshTimer);
    const wasBound = this.#isRegistered || this.#exchange?.kind === 'unregister';
    this.#exchange = undefined;
    this.#isRegistered = false;
    if (wasBound) this.listener.unregistered({ response: null, cause: causes.CONNECTION_ERROR });
  }

  /** `isProlonged`: the server has just refused a shorter time. */
  #sendRegister(kind: 'register' | 'refresh', isProlonged = false): void {
    clearTimeout(this.#refreshTimer);
    this.#send({ kind }, this.#expires, {
      succeeded: (response) => this.#handleRegistered(response, kind),
      failed: (response, cause) => {
        // Once: a server that asks for more each time would be asked without end.
        if (!isProlonged && this.#prolong(response)) this.#sendRegister(kind, true);
        else this.#handleFailure(response, cause);
      },
    });
  }

  /** True when the server wants longer registrations, and now gets them. */
  #prolong(response: IncomingResponse | null): boolean {
    const minimum = Number(response?.getHeader('min-expires'));
    if (response?.status_code !== 423 || !Number.isSafeInteger(minimum) || minimum <= this.#expires) return false;
    this.#expires = minimum;
    return true;
  }

  #handleRegistered(response: IncomingResponse, kind: 'register' | 'refresh'): void {
    const contact = this.#findContact(response);
    const granted = Number(contact?.getParam('expires') ?? response.getHeader('expires') ?? this.#expires);
    const expires = granted > 0 ? granted : this.#expires;
    this.#refreshTimer = setTimeout(() => this.#sendRegister('refresh'), refreshDelay(expires));
    this.ua.contact.pub_gruu = contact?.getParam('pub-gruu') ?? null;
    this.ua.contact.temp_gruu = contact?.getParam('temp-gruu') ?? null;
    this.#isRegistered = true;
    if (kind === 'register') this.listener.registered({ response });
  }

  /** The server lists all devices of the account. */
  #findContact(response: IncomingResponse): NameAddrHeader | undefined {
    const { user } = this.ua.contact.uri;
    return response
      .getHeaders('contact')
      .map((_, index) => response.parseHeader('contact', index))
      .find((contact) => contact?.uri.user === user);
  }

  #handleFailure(response: IncomingResponse | null, cause: Cause): void {
    const wasRegistered = this.#isRegistered;
    this.#isRegistered = false;
    this.listener.registrationFailed({ response, cause });
    if (wasRegistered) this.listener.unregistered({ response, cause });
  }

  #send(
    exchange: Exchange,
    expires: number,
    outcome: {
      succeeded: (response: IncomingResponse) => void;
      failed: (response: IncomingResponse | null, cause: Cause) => void;
    },
  ): void {
    this.#exchange = exchange;
    const end = (report: () => void) => {
      if (this.#exchange !== exchange) return;
      this.#exchange = undefined;
      report();
    };
    const sender = new RequestSender(this.ua, this.#createRequest(expires), {
      onRequestTimeout: () => end(() => outcome.failed(null, causes.REQUEST_TIMEOUT)),
      onTransportError: () => end(() => outcome.failed(null, causes.CONNECTION_ERROR)),
      // The repeated request has used up a number.
      onAuthenticated: () => {
        this.#cseq += 1;
      },
      onReceiveResponse: (response) => {
        const code = response.status_code ?? 0;
        if (code < 200) return;
        end(() =>
          code < 300 ? outcome.succeeded(response) : outcome.failed(response, causeOfStatusCode(response.status_code)),
        );
      },
    });
    sender.send();
  }

  #createRequest(expires: number): OutgoingRequest {
    const { uri } = this.ua.configuration;
    this.#cseq += 1;
    const contact = `<${this.ua.contact.uri.toString()}>;reg-id=1;+sip.instance="<urn:uuid:${this.#instanceId}>"`;
    return new OutgoingRequest(
      C.REGISTER,
      new URI(uri.scheme, undefined, uri.host, uri.port),
      this.ua,
      { to_uri: uri, from_uri: uri, call_id: this.#callId, cseq: this.#cseq, from_tag: this.#fromTag },
      [...this.#extraHeaders, `Contact: ${contact};expires=${expires}`, `Expires: ${expires}`],
    );
  }
}
