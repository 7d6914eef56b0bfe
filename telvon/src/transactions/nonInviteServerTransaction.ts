/*
 * Answers one received request and keeps the answer, so that checkTransaction can send it again
 * when the request is repeated. It starts in TRYING, may pass through PROCEEDING with a 100, and
 * stays in COMPLETED until timer J or a transport error removes it.
 */
import { Logger } from '../logger';
import type { IncomingRequest } from '../messages/incomingMessage';
import type { MessageSender, UserAgentServices } from '../userAgentServices';
import { Timers, type Timer } from './timers';
import { Status, Transaction, Type } from './transaction';

const logger = new Logger('NonInviteServerTransaction');

/** One received request other than INVITE and ACK, until it is answered. */
export class NonInviteServerTransaction extends Transaction {
  readonly type = Type.NON_INVITE_SERVER;
  readonly id: string;
  last_response = '';
  #hasTransportError = false;
  #timerJ: Timer;

  constructor(
    readonly ua: UserAgentServices,
    readonly transport: MessageSender,
    readonly request: IncomingRequest,
  ) {
    super();
    this.id = request.via_branch;
    request.server_transaction = this;
    // In this state checkTransaction swallows a repeated request without sending anything, since
    // there is no answer yet.
    this.state = Status.TRYING;
    ua.newTransaction(this);
  }

  receiveResponse(statusCode: number, response: string, onSuccess?: () => void, onFailure?: () => void): void {
    const isPending = this.state === Status.TRYING || this.state === Status.PROCEEDING;
    // The only provisional answer that such a request may get is 100.
    if (!isPending || (statusCode > 100 && statusCode < 200)) return;
    this.last_response = response;
    if (statusCode === 100 && this.state === Status.TRYING) {
      this.setState(Status.PROCEEDING);
      if (!this.transport.send(response)) this.onTransportError();
      return;
    }
    // A second 100 gets here in PROCEEDING: it is sent, but changes no state and starts no timer.
    if (statusCode !== 100) {
      this.setState(Status.COMPLETED);
      // Started before the send, so that a failing send can clear it through onTransportError.
      this.#timerJ = setTimeout(() => this.#handleTimerJ(), Timers.TIMER_J);
    }
    if (this.transport.send(response)) {
      onSuccess?.();
    } else {
      // The transaction is already TERMINATED and out of the registry when onFailure runs.
      this.onTransportError();
      onFailure?.();
    }
  }

  onTransportError(): void {
    // A second report does nothing, so the transaction isn't ended twice over a lost connection.
    if (this.#hasTransportError) return;
    this.#hasTransportError = true;
    logger.debug('transport error occurred, deleting transaction %s', this.id);
    clearTimeout(this.#timerJ);
    this.#end();
  }

  #handleTimerJ(): void {
    logger.debug('Timer J expired for transaction %s', this.id);
    this.#end();
  }

  #end(): void {
    this.setState(Status.TERMINATED);
    this.ua.destroyTransaction(this);
  }
}
