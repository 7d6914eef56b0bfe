import { EventEmitter } from 'eventemitter3';

import type { CallSession, RegisteredDialog } from '../callSession';
import { Contact } from '../contact';
import { Logger } from '../logger';
import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import { URI } from '../messages/uri';
import { Message, Options, type StandaloneRequestOptions } from '../requests/standaloneRequest';
import type { RegisteredTransaction, TransactionRegistry } from '../transactions/transaction';
import type { Socket } from '../transport/socket';
import { Transport, type DisconnectEvent, type TransportCallbacks } from '../transport/transport';
import {
  USER_AGENT_STATUS,
  type NewCallSessionEvent,
  type UserAgentConfiguration,
  type UserAgentOptions,
  type UserAgentServices,
  type UserAgentStatus,
} from '../userAgentServices';
import { createRandomToken } from '../utils';
import { createConfiguration } from './configuration';
import { normalizeTarget } from './normalizeTarget';
import { receiveMessage, type Receivers } from './receiveMessage';
import { Registrator, type RegistrationEvent } from './registrator';

const logger = new Logger('UA');

/** How long the last requests of a stopped user agent may wait for their answers, in ms. */
const FAREWELL_TIMEOUT = 2000;

export type UserAgentEvents<Session extends CallSession> = {
  connecting: [event: { socket: Socket; attempts: number }];
  connected: [event: { socket: Transport }];
  disconnected: [event: DisconnectEvent];
  registered: [event: { response: IncomingResponse }];
  unregistered: [event: RegistrationEvent];
  registrationFailed: [event: RegistrationEvent];
  newRTCSession: [event: NewCallSessionEvent<Session>];
  newMessage: [event: { originator: 'local' | 'remote'; message: Message; request: Message['request'] }];
  sipEvent: [event: { event: IncomingRequest['event']; request: IncomingRequest }];
};

/** What a user agent needs to know of its kind of call session in order to place a call. */
export interface DialingSession extends CallSession {
  connect(target: string | URI, options?: object): void;
}

/**
 * One identity at one SIP server: its connection, its registration, and all transactions, dialogs and calls over them.
 * A lost connection comes back by itself; the calls and the registration outlive it.
 */
export class UserAgent<Session extends DialingSession>
  extends EventEmitter<UserAgentEvents<Session>>
  implements UserAgentServices
{
  static readonly C = USER_AGENT_STATUS;

  readonly configuration: UserAgentConfiguration;
  readonly transport: Transport;
  readonly contact: Contact;
  readonly _transactions: TransactionRegistry = { nict: new Map(), nist: new Map(), ict: new Map(), ist: new Map() };
  readonly #dialogs = new Map<string, RegisteredDialog>();
  readonly #sessions = new Map<string, Session>();
  readonly #registrator: Registrator;
  #status: UserAgentStatus = USER_AGENT_STATUS.STATUS_INIT;
  /** Set while the last requests of a stopped user agent are on their way. */
  #farewell: { earlier: ReadonlySet<string>; timer: ReturnType<typeof setTimeout> } | undefined;

  /** While the listeners hear of the end, since one of them may ask for it again. */
  #isReportingEnd = false;

  constructor(
    options: UserAgentOptions,
    private readonly createSession: (ua: UserAgentServices) => Session,
  ) {
    super();
    logger.debug('new()');
    this.configuration = createConfiguration(options);
    this.contact = new Contact(
      new URI('sip', createRandomToken(8), this.configuration.via_host, undefined, { transport: 'ws' }),
    );
    this.transport = new Transport(options.sockets, {
      min_interval: this.configuration.connection_recovery_min_interval,
      max_interval: this.configuration.connection_recovery_max_interval,
    });
    const receivers = this.#createReceivers();
    const callbacks: TransportCallbacks = {
      onconnecting: (event) => this.emit('connecting', event),
      onconnect: (event) => this.#handleConnect(event),
      ondisconnect: (event) => this.#handleDisconnect(event),
      ondata: ({ transport, message }) => receiveMessage(this, receivers, transport, message),
    };
    Object.assign(this.transport, callbacks);
    this.#registrator = new Registrator(this, {
      registered: (event) => this.emit('registered', event),
      unregistered: (event) => this.emit('unregistered', event),
      registrationFailed: (event) => this.emit('registrationFailed', event),
    });
  }

  #createReceivers(): Receivers {
    return {
      findDialog: (...id) => this.#findDialog(...id),
      findSession: ({ call_id, from_tag }) => this.#sessions.get(`${call_id}${from_tag ?? ''}`),
      receiveCall: (request) => {
        // Between the stop and the last answers there is nobody left to take a call.
        if (this.#farewell) request.reply(480);
        else this.createSession(this).init_incoming(request);
      },
      receiveText: (request) => {
        const message = new Message(this);
        message.init_incoming(request);
        this.emit('newMessage', { originator: 'remote', message, request });
      },
      receiveNotice: (request) => this.emit('sipEvent', { event: request.event, request }),
    };
  }

  #findDialog(...id: Parameters<Receivers['findDialog']>): RegisteredDialog | undefined {
    return this.#dialogs.get(id.map((part) => part ?? '').join(''));
  }

  get status(): UserAgentStatus {
    return this.#status;
  }

  start(): void {
    logger.debug('start()');
    if (this.#status === USER_AGENT_STATUS.STATUS_USER_CLOSED) this.#status = USER_AGENT_STATUS.STATUS_INIT;
    this.transport.connect();
  }

  /**
   * Ends the calls and the registration, then the connection. "disconnected" follows in any case; from now on every
   * request but BYE and ACK fails at once.
   */
  stop(): void {
    logger.debug('stop()');
    if (this.#farewell || this.#isReportingEnd) return;
    const earlier = new Set(this._transactions.nict.keys());
    // Only those of now: who hears that a call has ended may place the next at once.
    const sessions = [...this.#sessions.values()];
    this.#isReportingEnd = true;
    try {
      for (const session of sessions) this.#endSession(session);
      if (this.isRegistered()) this.#registrator.unregister();
    } finally {
      this.#isReportingEnd = false;
    }
    this.#status = USER_AGENT_STATUS.STATUS_USER_CLOSED;
    if (!this.#hasLaterRequests(earlier)) {
      this.transport.disconnect();
      return;
    }
    this.#farewell = { earlier, timer: setTimeout(() => this.#endFarewell(), FAREWELL_TIMEOUT) };
  }

  /** A listener of the call that fails must keep neither the other calls nor the connection open. */
  #endSession(session: Session): void {
    try {
      session.handleUserAgentStop();
    } catch (error) {
      logger.error('error while ending a call: %o', error);
    }
  }

  #hasLaterRequests(earlier: ReadonlySet<string>): boolean {
    return [...this._transactions.nict.keys()].some((id) => !earlier.has(id));
  }

  #endFarewell(): void {
    clearTimeout(this.#farewell?.timer);
    this.#farewell = undefined;
    this.transport.disconnect();
  }

  #handleConnect(event: { socket: Transport }): void {
    this.#status = USER_AGENT_STATUS.STATUS_READY;
    this.#repeatOffers();
    try {
      this.emit('connected', event);
    } finally {
      // A listener may have stopped this user agent. One that failed must not leave it unregistered.
      if (this.configuration.register && this.isConnected()) this.#registrator.register();
    }
  }

  /** A first INVITE isn't repeated, nor one whose call has ended meanwhile. */
  #repeatOffers(): void {
    for (const invite of this._transactions.ict.values()) {
      const { call_id, from, to } = invite.request;
      const [near, far] = [from, to].map((party) => party.getParam('tag') ?? undefined);
      if (this.#findDialog(call_id, near, far)) invite.repeat();
    }
  }

  #handleDisconnect(event: DisconnectEvent): void {
    if (this.#farewell) {
      // The connection was lost before the last answers came. It must not be opened again.
      this.#endFarewell();
      return;
    }
    this.#registrator.handleDisconnect();
    if (this.#status === USER_AGENT_STATUS.STATUS_USER_CLOSED) {
      for (const transactions of Object.values(this._transactions)) {
        for (const transaction of transactions.values()) transaction.onTransportError();
      }
      this.#isReportingEnd = true;
    } else {
      // Requests under way may still be answered over the next connection, so their own timers decide.
      this.#status = USER_AGENT_STATUS.STATUS_NOT_READY;
      for (const invite of this._transactions.ict.values()) invite.handleConnectionLoss();
    }
    try {
      this.emit('disconnected', event);
    } finally {
      this.#isReportingEnd = false;
    }
  }

  isConnected(): boolean {
    return this.transport.isConnected();
  }

  isRegistered(): boolean {
    return this.#registrator.registered;
  }

  registrator(): Registrator {
    return this.#registrator;
  }

  register(): void {
    logger.debug('register()');
    this.#registrator.register();
  }

  /** "unregistered" follows in any case. */
  unregister(): void {
    logger.debug('unregister()');
    this.#registrator.unregister();
  }

  /** Places a call. The session that it returns is already on its way. */
  call(target: string | URI, options?: Parameters<Session['connect']>[1]): Session {
    logger.debug('call()');
    const session = this.createSession(this);
    session.connect(target, options);
    return session;
  }

  sendOptions(target: string | URI, body?: string | null, options?: StandaloneRequestOptions): Options {
    logger.debug('sendOptions()');
    const request = new Options(this);
    request.send(target, body, options);
    return request;
  }

  sendMessage(target: string | URI, body: string, options: StandaloneRequestOptions = {}): Message {
    logger.debug('sendMessage()');
    const message = new Message(this);
    message.send(target, body, options, () => {
      this.emit('newMessage', { originator: 'local', message, request: message.request });
    });
    return message;
  }

  /** A new password serves from the next challenge on. */
  set(parameter: 'password' | 'realm' | 'ha1', value: string): void {
    this.configuration[parameter] = value;
  }

  normalizeTarget(target: string | URI | undefined): URI | undefined {
    return normalizeTarget(target, this.configuration.uri.host);
  }

  newTransaction(transaction: RegisteredTransaction): void {
    const transactions: Map<string, RegisteredTransaction> = this._transactions[transaction.type];
    transactions.set(transaction.id, transaction);
  }

  destroyTransaction(transaction: RegisteredTransaction): void {
    this._transactions[transaction.type].delete(transaction.id);
    if (this.#farewell && !this.#hasLaterRequests(this.#farewell.earlier)) this.#endFarewell();
  }

  newDialog(dialog: RegisteredDialog): void {
    this.#dialogs.set(dialog.id.toString(), dialog);
  }

  destroyDialog(dialog: RegisteredDialog): void {
    this.#dialogs.delete(dialog.id.toString());
  }

  newRTCSession(session: CallSession, event: NewCallSessionEvent): void {
    this.#sessions.set(session.id ?? '', session as Session);
    this.emit('newRTCSession', event as NewCallSessionEvent<Session>);
  }

  destroyRTCSession(session: CallSession): void {
    this.#sessions.delete(session.id ?? '');
  }
}
