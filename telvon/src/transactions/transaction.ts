import { EventEmitter } from 'eventemitter3';

import type { IncomingResponse } from '../messages/incomingMessage';
import type { OutgoingRequest } from '../messages/outgoingRequest';
import type { MessageSender, UserAgentServices } from '../userAgentServices';
import type { InviteClientTransaction } from './inviteClientTransaction';
import type { InviteServerTransaction } from './inviteServerTransaction';
import type { NonInviteClientTransaction } from './nonInviteClientTransaction';
import type { NonInviteServerTransaction } from './nonInviteServerTransaction';

export const Status = {
  TRYING: 1,
  PROCEEDING: 2,
  CALLING: 3,
  ACCEPTED: 4,
  COMPLETED: 5,
  TERMINATED: 6,
  CONFIRMED: 7,
} as const;

export type TransactionStatus = (typeof Status)[keyof typeof Status];

/** Also the keys of the user agent's registry. */
export const Type = {
  NON_INVITE_CLIENT: 'nict',
  NON_INVITE_SERVER: 'nist',
  INVITE_CLIENT: 'ict',
  INVITE_SERVER: 'ist',
} as const;

/** Live transactions by type and id. */
export type TransactionRegistry = {
  nict: Map<string, NonInviteClientTransaction>;
  nist: Map<string, NonInviteServerTransaction>;
  ict: Map<string, InviteClientTransaction>;
  ist: Map<string, InviteServerTransaction>;
};

export type RegisteredTransaction =
  NonInviteClientTransaction | NonInviteServerTransaction | InviteClientTransaction | InviteServerTransaction;

export type ClientTransactionHandlers = {
  onRequestTimeout: () => void;
  onTransportError: () => void;
  onReceiveResponse: (response: IncomingResponse) => void;
};

/** A transaction that others can watch: every change of `state` is announced. */
export class Transaction extends EventEmitter<{ stateChanged: [] }> {
  state: TransactionStatus | undefined;

  protected setState(state: TransactionStatus): void {
    this.state = state;
    this.emit('stateChanged');
  }
}

/** What a dialog watches: "stateChanged", and the state then. */
export type WatchedTransaction = Transaction;

const BRANCHES = 10_000_000;

/** Gives the request a branch of its own, by which its answers are found, and returns it. */
export function stampRequest(ua: UserAgentServices, transport: MessageSender, request: OutgoingRequest): string {
  const { ict, nict } = ua._transactions;
  let number = Math.floor(Math.random() * BRANCHES);
  while (ict.has(`z9hG4bK${number}`) || nict.has(`z9hG4bK${number}`)) number = (number + 1) % BRANCHES;
  const branch = `z9hG4bK${number}`;
  request.setHeader('via', `SIP/2.0/${transport.via_transport} ${ua.configuration.via_host};branch=${branch}`);
  return branch;
}
