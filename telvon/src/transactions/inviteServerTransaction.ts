/*
 * Carries one received INVITE from PROCEEDING to its end. A 2xx leads to ACCEPTED, which lasts
 * until timer L; a refusal leads to COMPLETED, where the ACK or timer H is awaited. Answers come
 * in through receiveResponse, and checkTransaction handles repeated requests and the ACK by
 * looking at the state. Each way out goes through the same end, which stops the timers and takes
 * the transaction out of the registry.
 */
import { Logger } from '../logger';
import type { IncomingRequest } from '../messages/incomingMessage';
import type { MessageSender, UserAgentServices } from '../userAgentServices';
import { Timers, type Timer } from './timers';
import { Status, Transaction, Type } from './transaction';

const logger = new Logger('InviteServerTransaction');

/** One received INVITE, until its answer was acknowledged. It says 100 by itself. */
export class InviteServerTransaction extends Transaction {
  readonly type = Type.INVITE_SERVER;
  readonly id: string;
  last_response = '';
  #hasTransportError = false;
  #resendProvisionalTimer: ReturnType<typeof setInterval> | null = null;
  #timerH: Timer;
  #timerI: Timer;
  #timerL: Timer;

  constructor(
    readonly ua: UserAgentServices,
    readonly transport: MessageSender,
    readonly request: IncomingRequest,
  ) {
    super();
    this.id = request.via_branch;
    request.server_transaction = this;
    // Has to stand before the 100 is given, since receiveResponse drops a provisional answer in
    // any other state.
    this.state = Status.PROCEEDING;
    ua.newTransaction(this);
    request.reply(100);
  }

  receiveResponse(statusCode: number, response: string, onSuccess?: () => void, onFailure?: () => void): void {
    const isProceeding = this.state === Status.PROCEEDING;
    if (statusCode < 200) {
      if (isProceeding) this.#sendProvisional(statusCode, response);
      return;
    }
    // A 2xx is repeated by the session until it is acknowledged.
    const isAccepted = statusCode < 300 && (isProceeding || this.state === Status.ACCEPTED);
    // Passes the first final answer and, once ACCEPTED, further 2xx. A 486 after a 200 is dropped,
    // and so is any final answer after a refusal.
    if (!isProceeding && !isAccepted) return;
    this.#stopResending();
    if (isAccepted && isProceeding) {
      this.setState(Status.ACCEPTED);
      this.last_response = response;
      // The ACK for a 2xx doesn't come to this transaction, so without a transport error only this
      // timer ends it.
      this.#timerL = setTimeout(() => this.#handleTimerL(), Timers.TIMER_L);
    }
    if (!this.transport.send(response)) {
      this.onTransportError();
      onFailure?.();
      return;
    }
    if (!isAccepted) {
      // Set only after the send has succeeded: a failed one has already led to TERMINATED, which
      // COMPLETED would overwrite.
      this.setState(Status.COMPLETED);
      this.#timerH = setTimeout(() => this.#handleTimerH(), Timers.TIMER_H);
    }
    onSuccess?.();
  }

  #sendProvisional(statusCode: number, response: string): void {
    // Proxies on the way forget a call that nothing is heard of for three minutes.
    if (statusCode > 100 && this.#resendProvisionalTimer === null) {
      // Reads last_response at each tick, so the newest answer is repeated: after a 180 and then a
      // 183 the one interval sends the 183. A 100 alone starts no interval.
      this.#resendProvisionalTimer = setInterval(() => {
        if (!this.transport.send(this.last_response)) this.onTransportError();
      }, Timers.PROVISIONAL_RESPONSE_INTERVAL);
    }
    this.last_response = response;
    if (!this.transport.send(response)) this.onTransportError();
  }

  #stopResending(): void {
    if (this.#resendProvisionalTimer !== null) clearInterval(this.#resendProvisionalTimer);
    // Null means that no interval runs; sendProvisional relies on it to start just one.
    this.#resendProvisionalTimer = null;
  }

  /** The ACK for a refusal has come. */
  confirm(): void {
    // Who watches this transaction has heard all it needs when the answer was sent.
    this.state = Status.CONFIRMED;
    // Timer H runs on, and whichever fires first clears the other. checkTransaction confirms only
    // in COMPLETED, so a second ACK doesn't start this timer again.
    this.#timerI = setTimeout(() => this.#end(), Timers.TIMER_I);
  }

  onTransportError(): void {
    if (this.#hasTransportError) return;
    this.#hasTransportError = true;
    logger.debug('transport error occurred, deleting transaction %s', this.id);
    this.#end();
  }

  #handleTimerH(): void {
    logger.debug('Timer H expired for transaction %s', this.id);
    if (this.state === Status.COMPLETED) logger.debug('ACK not received, dialog will be terminated');
    this.#end();
  }

  #handleTimerL(): void {
    logger.debug('Timer L expired for transaction %s', this.id);
    if (this.state === Status.ACCEPTED) this.#end();
  }

  #end(): void {
    this.#stopResending();
    for (const timer of [this.#timerH, this.#timerI, this.#timerL]) clearTimeout(timer);
    this.setState(Status.TERMINATED);
    this.ua.destroyTransaction(this);
  }
}
