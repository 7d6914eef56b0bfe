import { C } from '../constants';
import type { IncomingResponse } from '../messages/incomingMessage';
import type { OutgoingRequest } from '../messages/outgoingRequest';
import { RequestSender } from '../requests/requestSender';
import type { Dialog } from './dialog';
import { isAnswered, isOfferBearing, numberRequest, onceAnswered } from './requestFacts';

/** Pause in ms before an offer that met one of the other side is sent anew. */
const RETRY_DELAY = 1000;

export type DialogRequestHandlers = {
  onRequestTimeout?: () => void;
  onTransportError?: () => void;
  onSuccessResponse?: (response: IncomingResponse) => void;
  /** Gets the response, or the error with which the body of a retry could not be made. */
  onErrorResponse?: (responseOrError: unknown) => void;
  onAuthenticated?: (request: OutgoingRequest) => void;
  /** The other side no longer knows the dialog. */
  onDialogError?: (response: IncomingResponse) => void;
  /** Gives the body for the retry; nothing keeps the old one. */
  onReattempt?: () => string | undefined | void | Promise<string | undefined | void>;
  /** The dialog ended before the retry. */
  onReattemptCanceled?: () => void;
};

/** Sends one request of a dialog, and once more if it is an offer that met one of the other side. */
export class DialogRequestSender {
  #reattempted = false;

  constructor(
    private readonly dialog: Dialog,
    readonly request: OutgoingRequest,
    private readonly handlers: DialogRequestHandlers,
  ) {}

  send(): void {
    const sender = new RequestSender(this.request.ua, this.request, {
      onRequestTimeout: () => this.handlers.onRequestTimeout?.(),
      onTransportError: () => this.handlers.onTransportError?.(),
      onAuthenticated: (request) => this.handlers.onAuthenticated?.(request),
      onReceiveResponse: (response) => this.#receiveResponse(response),
    });
    sender.send();

    const transaction = sender.clientTransaction;
    if (!isOfferBearing(this.request) || !transaction || !('state' in transaction) || isAnswered(transaction)) return;
    this.dialog.uac_pending_reply = true;
    onceAnswered(transaction, () => {
      this.dialog.uac_pending_reply = false;
    });
  }

  #receiveResponse(response: IncomingResponse): void {
    const status = response.status_code ?? 0;
    if (status < 200) return;
    if (status === 408 || status === 481) {
      this.handlers.onDialogError?.(response);
    } else if (status === 491 && isOfferBearing(this.request) && !this.#reattempted) {
      this.dialog.beginLocalOfferRetryWait();
      setTimeout(() => void this.#reattempt(), RETRY_DELAY);
    } else if (status >= 300) {
      this.handlers.onErrorResponse?.(response);
    } else {
      // Both sides may name a new address with every exchange of offer and answer.
      if (this.request.method === C.INVITE) this.dialog.refreshTarget(response);
      this.handlers.onSuccessResponse?.(response);
    }
  }

  async #reattempt(): Promise<void> {
    if (this.dialog.isTerminated()) {
      this.handlers.onReattemptCanceled?.();
      return;
    }
    this.dialog.endLocalOfferRetryWait();
    try {
      await Promise.resolve();
      const body = await this.handlers.onReattempt?.();
      if (!this.dialog.isTerminated()) this.#sendAgain(body ?? this.request.body);
      else this.handlers.onReattemptCanceled?.();
    } catch (error) {
      if (this.dialog.isTerminated()) this.handlers.onReattemptCanceled?.();
      else this.handlers.onErrorResponse?.(error);
    }
  }

  #sendAgain(body: string | null): void {
    const { request } = this;
    request.body = body;
    numberRequest(request, this.dialog.incrementLocalSequenceNumber(request.method));
    this.#reattempted = true;
    this.send();
  }
}
