import { C } from '../constants';
import type { OutgoingRequest } from '../messages/outgoingRequest';
import { Status, type TransactionStatus, type WatchedTransaction } from '../transactions/transaction';

/** Whether a request opens an offer/answer exchange. An INVITE without body asks the other side for the offer. */
export function isOfferBearing({ method, body }: { method: string | null; body: string | null }): boolean {
  return method === C.INVITE || (method === C.UPDATE && Boolean(body));
}

const FINAL_STATES: readonly (TransactionStatus | undefined)[] = [Status.ACCEPTED, Status.COMPLETED, Status.TERMINATED];

export function isAnswered(transaction: WatchedTransaction): boolean {
  return FINAL_STATES.includes(transaction.state);
}

/** Runs once, when the transaction has its final answer or ends without one. */
export function onceAnswered(transaction: WatchedTransaction, run: () => void): void {
  const check = () => {
    if (!isAnswered(transaction)) return;
    transaction.off('stateChanged', check);
    run();
  };
  transaction.on('stateChanged', check);
}

/** Gives a request that is sent again its new place among the dialog's requests. */
export function numberRequest(request: OutgoingRequest, cseq: number): void {
  request.cseq = cseq;
  request.setHeader('cseq', `${cseq} ${request.method}`);
}
