import { C } from '../constants';
import { Logger } from '../logger';
import type { IncomingResponse } from '../messages/incomingMessage';
import { OutgoingRequest } from '../messages/outgoingRequest';
import type { MessageSender, UserAgentServices } from '../userAgentServices';
import { Timers, type Timer } from './timers';
import { stampRequest, Status, Transaction, Type, type ClientTransactionHandlers } from './transaction';

const logger = new Logger('InviteClientTransaction');

/** One INVITE, from its sending to the end of the time in which its answer may be repeated. */
export class InviteClientTransaction extends Transaction {
  readonly type = Type.INVITE_CLIENT;
  readonly id: string;
  #timerB: Timer;
  #timerD: Timer;
  #timerM: Timer;
  #lossTimer: Timer;

  constructor(
    readonly ua: UserAgentServices,
    readonly transport: MessageSender,
    readonly request: OutgoingRequest,
    readonly eventHandlers: ClientTransactionHandlers,
  ) {
    super();
    request.transaction = this;
    this.id = stampRequest(ua, transport, request);
    ua.newTransaction(this);
  }

  send(): void {
    this.setState(Status.CALLING);
    this.#timerB = setTimeout(() => this.#handleTimerB(), Timers.TIMER_B);
    // An established call outlives its connection: what it offers goes out with the next one.
    if (!this.transport.send(this.request) && !this.request.to.hasParam('tag')) this.onTransportError();
  }

  receiveResponse(response: IncomingResponse): void {
    const code = response.status_code ?? 0;
    const isPending = this.state === Status.CALLING || this.state === Status.PROCEEDING;
    if (code < 200) {
      if (!isPending) return;
      // It has come over the new connection, so the answer will too.
      clearTimeout(this.#lossTimer);
      this.#lossTimer = undefined;
      if (this.state === Status.CALLING) this.setState(Status.PROCEEDING);
      this.eventHandlers.onReceiveResponse(response);
    } else if (code < 300) {
      // A repeated answer goes on to the session too, which has to acknowledge it again.
      if (!isPending && this.state !== Status.ACCEPTED) return;
      if (isPending) {
        clearTimeout(this.#lossTimer);
        this.setState(Status.ACCEPTED);
        this.#timerM = setTimeout(() => this.#handleTimerM(), Timers.TIMER_M);
      }
      this.eventHandlers.onReceiveResponse(response);
    } else if (isPending) {
      clearTimeout(this.#lossTimer);
      this.setState(Status.COMPLETED);
      this.sendACK(response);
      this.eventHandlers.onReceiveResponse(response);
    } else if (this.state === Status.COMPLETED) {
      this.sendACK(response);
    }
  }

  /** Acknowledges a refusal. The ACK for a 2xx is the session's own affair. */
  sendACK(response: IncomingResponse): void {
    const ack = this.#createCompanion(C.ACK);
    ack.setHeader('to', response.getHeader('to') ?? '');
    clearTimeout(this.#timerD);
    this.#timerD = setTimeout(() => this.#handleTimerD(), Timers.TIMER_D);
    this.transport.send(ack);
  }

  /** Takes the INVITE back. Only possible between a provisional and the final answer; else nothing happens. */
  cancel(reason?: string): void {
    if (this.state !== Status.PROCEEDING) return;
    const cancel = this.#createCompanion(C.CANCEL);
    if (reason) cancel.setHeader('reason', reason);
    this.transport.send(cancel);
  }

  /** A request that belongs to this very INVITE, down to its branch. */
  #createCompanion(method: string): OutgoingRequest {
    const { ruri, call_id, cseq } = this.request;
    const route_set = this.request.getHeaders('route');
    const companion = new OutgoingRequest(method, ruri, this.ua, { route_set, call_id, cseq });
    for (const name of ['via', 'from', 'to']) companion.setHeader(name, this.request.getHeader(name) ?? '');
    return companion;
  }

  /** Sends the request again as it was, since it or its answer may have been lost with the last connection. */
  repeat(): void {
    if (this.state === Status.CALLING || this.state === Status.PROCEEDING) this.transport.send(this.request);
  }

  /**
   * The connection is gone. While the other side rings, no timer runs, and its answer may be lost with the connection;
   * so the caller is told of a time-out unless a final answer still finds its way.
   */
  handleConnectionLoss(): void {
    if (this.state !== Status.PROCEEDING || this.#lossTimer !== undefined) return;
    this.#lossTimer = setTimeout(() => {
      // The other side may still ring: as long as this transaction stands, the caller can take the INVITE back.
      this.eventHandlers.onRequestTimeout();
      this.#end();
    }, Timers.TIMER_B);
  }

  /** Who has had the answer hears nothing more. */
  onTransportError(): void {
    this.#clearTimers();
    if (this.state !== Status.ACCEPTED && this.state !== Status.COMPLETED) {
      logger.debug('transport error occurred, deleting transaction %s', this.id);
      this.eventHandlers.onTransportError();
    }
    this.#end();
  }

  #handleTimerB(): void {
    logger.debug('Timer B expired for transaction %s', this.id);
    if (this.state !== Status.CALLING) return;
    this.#end();
    this.eventHandlers.onRequestTimeout();
  }

  #handleTimerD(): void {
    logger.debug('Timer D expired for transaction %s', this.id);
    this.#end();
  }

  #handleTimerM(): void {
    logger.debug('Timer M expired for transaction %s', this.id);
    if (this.state === Status.ACCEPTED) this.#end();
  }

  #clearTimers(): void {
    for (const timer of [this.#timerB, this.#timerD, this.#timerM, this.#lossTimer]) clearTimeout(timer);
  }

  #end(): void {
    this.#clearTimers();
    this.setState(Status.TERMINATED);
    this.ua.destroyTransaction(this);
  }
}
