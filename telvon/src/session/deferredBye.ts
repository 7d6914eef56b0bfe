import { C } from '../constants';
import type { Dialog } from '../dialog/dialog';
import type { IncomingRequest } from '../messages/incomingMessage';
import { Status, type WatchedTransaction } from '../transactions/transaction';

/**
 * An answered call may not be ended before its ACK has come. The BYE waits for it, or for the end of the INVITE's
 * transaction if it never comes; the call itself is over already.
 */
export class DeferredBye {
  #isDone = false;

  constructor(
    private readonly dialog: Dialog,
    private readonly invite: WatchedTransaction,
    private readonly handlers: { sendBye: () => void; handleDone: () => void },
  ) {
    invite.on('stateChanged', this.#check);
  }

  readonly #check = () => {
    if (this.invite.state === Status.TERMINATED) this.#finish(true);
  };

  receiveRequest(request: IncomingRequest): void {
    if (request.method === C.ACK) {
      this.#finish(true);
    } else if (request.method === C.BYE) {
      request.reply(200);
      this.#finish(false);
    } else {
      request.reply(481);
    }
  }

  #finish(isByeDue: boolean): void {
    if (this.#isDone) return;
    this.#isDone = true;
    this.invite.off('stateChanged', this.#check);
    if (isByeDue) this.handlers.sendBye();
    this.dialog.terminate();
    this.handlers.handleDone();
  }
}
