/*
 * Sends one request and tells its handlers the outcome: an answer, a time-out or a transport
 * error. Timer F limits the wait for a final answer; after that timer K keeps the transaction
 * registered for a while, so that repeated answers still find it and are ignored.
 */
import { Logger } from '../logger';
import type { IncomingResponse } from '../messages/incomingMessage';
import type { OutgoingRequest } from '../messages/outgoingRequest';
import type { MessageSender, UserAgentServices } from '../userAgentServices';
import { Timers, type Timer } from './timers';
import { stampRequest, Status, Transaction, Type, type ClientTransactionHandlers } from './transaction';

const logger = new Logger('NonInviteClientTransaction');

/** One request other than INVITE and ACK, from its sending to its final answer. */
export class NonInviteClientTransaction extends Transaction {
  readonly type = Type.NON_INVITE_CLIENT;
  readonly id: string;
  /** Milliseconds to the end of the patience; the usual ones when null. */
  readonly requestTimeout: number | null;
  #timerF: Timer;
  #timerK: Timer;

  constructor(
    readonly ua: UserAgentServices,
    readonly transport: MessageSender,
    readonly request: OutgoingRequest,
    readonly eventHandlers: ClientTransactionHandlers,
    requestTimeout?: number | null,
  ) {
    super();
    // Zero, a negative number, NaN and Infinity all become null, and send then takes TIMER_F; 5000
    // stays 5000.
    this.requestTimeout =
      requestTimeout && requestTimeout > 0 && Number.isFinite(requestTimeout) ? requestTimeout : null;
    this.id = stampRequest(ua, transport, request);
    ua.newTransaction(this);
  }

  send(): void {
    this.setState(Status.TRYING);
    // Started before the send, so that onTransportError can clear it when the send fails at once.
    this.#timerF = setTimeout(() => this.#handleTimerF(), this.requestTimeout ?? Timers.TIMER_F);
    if (!this.transport.send(this.request)) this.onTransportError();
  }

  receiveResponse(response: IncomingResponse): void {
    if (this.state !== Status.TRYING && this.state !== Status.PROCEEDING) return;
    // A response without a status code counts as 0 and so as provisional.
    const code = response.status_code ?? 0;
    if (code < 200) {
      // Timer F isn't restarted, so provisional answers don't prolong the wait.
      this.setState(Status.PROCEEDING);
      this.eventHandlers.onReceiveResponse(response);
      return;
    }
    this.setState(Status.COMPLETED);
    clearTimeout(this.#timerF);
    // A 408 from the other side looks to the caller just like the own time-out.
    if (code === 408) this.eventHandlers.onRequestTimeout();
    else this.eventHandlers.onReceiveResponse(response);
    this.#timerK = setTimeout(() => this.#end(), Timers.TIMER_K);
  }

  /** Who has had the answer hears nothing more. */
  onTransportError(): void {
    logger.debug('transport error occurred, deleting transaction %s', this.id);
    clearTimeout(this.#timerF);
    clearTimeout(this.#timerK);
    // Read before the end, which changes the state to TERMINATED.
    const isAnswered = this.state === Status.COMPLETED;
    this.#end();
    if (!isAnswered) this.eventHandlers.onTransportError();
  }

  #handleTimerF(): void {
    logger.debug('Timer F expired for transaction %s', this.id);
    this.#end();
    this.eventHandlers.onRequestTimeout();
  }

  /**
   * Clears no timer itself. When timer F fires, timer K was never started, because a final answer
   * clears F first.
   */
  #end(): void {
    this.setState(Status.TERMINATED);
    this.ua.destroyTransaction(this);
  }
}
