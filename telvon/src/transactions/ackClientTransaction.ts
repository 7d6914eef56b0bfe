/*
 * Sends one ACK and reports only that it couldn't be sent. The class doesn't enter itself with the
 * user agent, keeps no state and runs no timer, so nothing has to end it.
 */
import { Logger } from '../logger';
import type { OutgoingRequest } from '../messages/outgoingRequest';
import type { MessageSender, UserAgentServices } from '../userAgentServices';
import { stampRequest, type ClientTransactionHandlers } from './transaction';

const logger = new Logger('AckClientTransaction');

/** The ACK for a 2xx: sent once, and nothing answers it. */
export class AckClientTransaction {
  readonly id: string;

  constructor(
    ua: UserAgentServices,
    readonly transport: MessageSender,
    readonly request: OutgoingRequest,
    readonly eventHandlers: Pick<ClientTransactionHandlers, 'onTransportError'>,
  ) {
    this.id = stampRequest(ua, transport, request);
  }

  send(): void {
    // A failed send is reported before this method returns, so the handler has to be ready by
    // then.
    if (!this.transport.send(this.request)) this.onTransportError();
  }

  onTransportError(): void {
    logger.debug('transport error occurred for transaction %s', this.id);
    this.eventHandlers.onTransportError();
  }
}
