import { C } from '../constants';
import { Logger } from '../logger';
import type { IncomingResponse } from '../messages/incomingMessage';
import type { OutgoingRequest } from '../messages/outgoingRequest';
import { AckClientTransaction } from '../transactions/ackClientTransaction';
import { InviteClientTransaction } from '../transactions/inviteClientTransaction';
import { NonInviteClientTransaction } from '../transactions/nonInviteClientTransaction';
import type { ClientTransactionHandlers } from '../transactions/transaction';
import { USER_AGENT_STATUS, type UserAgentServices } from '../userAgentServices';
import { DigestAuthentication } from './digestAuthentication';

const logger = new Logger('RequestSender');

export type RequestSenderHandlers = Partial<ClientTransactionHandlers> & {
  /** The request that goes out again with credentials, before it leaves; its CSeq is one higher. */
  onAuthenticated?: (request: OutgoingRequest) => void;
  /** Milliseconds until a request other than INVITE counts as unanswered. */
  requestTimeout?: number;
};

/** Sends one request, and sends it again with credentials when the server asks who is there. */
export class RequestSender {
  /** Of the latest send. Nothing when a stopped user agent refused to send. */
  clientTransaction: InviteClientTransaction | NonInviteClientTransaction | AckClientTransaction | undefined;
  #authentication: DigestAuthentication | undefined;
  #isChallenged = false;
  #isStaleRetried = false;
  readonly #isRefused: boolean;

  constructor(
    private readonly ua: UserAgentServices,
    private request: OutgoingRequest,
    private readonly eventHandlers: RequestSenderHandlers,
  ) {
    const isLastWord = request.method === C.BYE || request.method === C.ACK;
    this.#isRefused = ua.status === USER_AGENT_STATUS.STATUS_USER_CLOSED && !isLastWord;
    if (this.#isRefused) eventHandlers.onTransportError?.();
  }

  send(): void {
    if (this.#isRefused) return;
    const { ua, request, eventHandlers } = this;
    const handlers: ClientTransactionHandlers = {
      onRequestTimeout: () => eventHandlers.onRequestTimeout?.(),
      onTransportError: () => eventHandlers.onTransportError?.(),
      onReceiveResponse: (response) => this.#receiveResponse(response),
    };
    const { authorization_jwt } = ua.configuration;
    if (authorization_jwt) request.setHeader('authorization', authorization_jwt);

    if (request.method === C.INVITE) {
      this.clientTransaction = new InviteClientTransaction(ua, ua.transport, request, handlers);
    } else if (request.method === C.ACK) {
      this.clientTransaction = new AckClientTransaction(ua, ua.transport, request, handlers);
    } else {
      const { requestTimeout } = eventHandlers;
      this.clientTransaction = new NonInviteClientTransaction(ua, ua.transport, request, handlers, requestTimeout);
    }
    this.clientTransaction.send();
  }

  #receiveResponse(response: IncomingResponse): void {
    if (this.#answerChallenge(response)) this.send();
    else this.eventHandlers.onReceiveResponse?.(response);
  }

  /** True when there is a new request to be sent, with credentials. */
  #answerChallenge(response: IncomingResponse): boolean {
    const { status_code } = response;
    const { authorization_user, password, realm, ha1 } = this.ua.configuration;
    if ((status_code !== 401 && status_code !== 407) || (!password && !ha1)) return false;

    const challenge = response.parseHeader(status_code === 401 ? 'www-authenticate' : 'proxy-authenticate');
    if (!challenge) {
      logger.debug('%s with wrong or missing challenge, cannot authenticate', status_code);
      return false;
    }
    // A server that refuses an answer will refuse it again, unless only its nonce was too old.
    if (this.#isChallenged && (this.#isStaleRetried || !challenge.stale)) return false;
    this.#authentication ??= new DigestAuthentication({ username: authorization_user, password, realm, ha1 });
    if (!this.#authentication.authenticate(this.request, challenge)) return false;

    this.#isChallenged = true;
    if (challenge.stale) this.#isStaleRetried = true;
    this.ua.set('realm', this.#authentication.get('realm')!);
    this.ua.set('ha1', this.#authentication.get('ha1')!);

    const request = this.request.clone();
    request.cseq += 1;
    request.setHeader('cseq', `${request.cseq} ${request.method}`);
    request.setHeader(status_code === 401 ? 'authorization' : 'proxy-authorization', this.#authentication.toString());
    this.request = request;
    this.eventHandlers.onAuthenticated?.(request);
    return true;
  }
}
