import type { CallSession, RegisteredDialog } from '../callSession';
import { C } from '../constants';
import { Logger } from '../logger';
import { IncomingRequest, type IncomingResponse } from '../messages/incomingMessage';
import { OutgoingRequest } from '../messages/outgoingRequest';
import type { URI } from '../messages/uri';
import { Status, type TransactionStatus } from '../transactions/transaction';
import type { UserAgentServices } from '../userAgentServices';
import { type DialogRequestHandlers, DialogRequestSender } from './dialogRequestSender';
import { isOfferBearing, numberRequest, onceAnswered } from './requestFacts';

const logger = new Logger('Dialog');

const DIALOG_STATUS = { STATUS_EARLY: 1, STATUS_CONFIRMED: 2, STATUS_TERMINATED: 3 } as const;
export type DialogStatus = (typeof DIALOG_STATUS)[keyof typeof DIALOG_STATUS];

/**
 * - "active": an own offer is being created, is on the wire, or its answer is being applied.
 * - "waiting-for-retry": it was refused because the other side had one too; it is made anew after a pause.
 */
export type LocalOfferState = 'idle' | 'active' | 'waiting-for-retry';

/** "UAS": the dialog came with a received INVITE; "UAC": with a response to an own one. */
export type DialogType = 'UAS' | 'UAC';

export type DialogOwner = CallSession & {
  readonly ua: UserAgentServices;
  /** An offer/answer exchange has ended, so another may begin. */
  resumeWaitingReOffers?(): void;
};

export type DialogRequestOptions = {
  extraHeaders?: readonly string[];
  eventHandlers?: DialogRequestHandlers;
  body?: string | null;
  /** Of the INVITE that an ACK is for; the last one sent when left out. */
  acknowledged?: number;
};

export type DialogId = { call_id: string; local_tag: string; remote_tag: string; toString(): string };

export function createDialogId(message: IncomingRequest | IncomingResponse, type: DialogType): DialogId {
  const call_id = message.call_id ?? '';
  const [near = '', far = ''] =
    type === 'UAS' ? [message.to_tag, message.from_tag] : [message.from_tag, message.to_tag];
  return { call_id, local_tag: near, remote_tag: far, toString: () => `${call_id}${near}${far}` };
}

/** The lasting relation of two user agents behind one call: it numbers requests and keeps offers from crossing. */
export class Dialog implements RegisteredDialog {
  static readonly C = DIALOG_STATUS;

  readonly id: DialogId;
  /** CSeq of the last request that this side sent. */
  local_seqnum: number | undefined;
  readonly #ua: UserAgentServices;
  #state: DialogStatus;
  #remoteSeqnum: number | undefined;
  readonly #localUri: URI;
  readonly #remoteUri: URI;
  #remoteTarget: URI;
  #routeSet: string[];
  /** CSeq of the received INVITE whose ACK is still to come. */
  #incomingAckSeqnum: number | null = null;
  /** CSeq of the last INVITE that this side sent. */
  #outgoingAckSeqnum: number | null = null;
  #uacPendingReply = false;
  #uasPendingReply = false;
  #localOfferState: LocalOfferState = 'idle';

  constructor(
    readonly owner: DialogOwner,
    message: IncomingRequest | IncomingResponse,
    type: DialogType,
    state: DialogStatus = Dialog.C.STATUS_CONFIRMED,
  ) {
    const contact = message.hasHeader('contact') ? message.parseHeader('contact') : undefined;
    if (!contact) throw new Error('unable to create a Dialog without Contact header field');

    this.#ua = owner.ua;
    this.#state = state;
    if (!(message instanceof IncomingRequest)) {
      this.#state = (message.status_code ?? 0) < 200 ? Dialog.C.STATUS_EARLY : Dialog.C.STATUS_CONFIRMED;
    }
    this.id = createDialogId(message, type);
    this.#remoteTarget = contact.uri;
    this.#routeSet = message.getHeaders('record-route');
    const [near, far] = type === 'UAS' ? [message.to, message.from] : [message.from, message.to];
    this.#localUri = near!.uri;
    this.#remoteUri = far!.uri;
    if (type === 'UAS') {
      this.#remoteSeqnum = message.cseq;
      this.#incomingAckSeqnum = message.cseq ?? null;
    } else {
      this.#routeSet.reverse();
      this.local_seqnum = message.cseq;
      this.#outgoingAckSeqnum = message.cseq ?? null;
    }

    this.#ua.newDialog(this);
    const isEarly = this.#state === Dialog.C.STATUS_EARLY;
    logger.debug('new %s dialog created with status %s', type, isEarly ? 'EARLY' : 'CONFIRMED');
  }

  /** An own offer-bearing request awaits its final response. */
  get uac_pending_reply(): boolean {
    return this.#uacPendingReply;
  }

  set uac_pending_reply(isPending: boolean) {
    this.#uacPendingReply = isPending;
    if (!isPending) this.owner.resumeWaitingReOffers?.();
  }

  /** A received offer-bearing request has not been answered finally. */
  get uas_pending_reply(): boolean {
    return this.#uasPendingReply;
  }

  isTerminated(): boolean {
    return this.#state === Dialog.C.STATUS_TERMINATED;
  }

  /** An early dialog is confirmed by the final answer, which may have taken another road than the ringing before it. */
  update(message: IncomingRequest | IncomingResponse, type: DialogType): void {
    this.#state = Dialog.C.STATUS_CONFIRMED;
    logger.debug('dialog %s  changed to CONFIRMED state', this.id.toString());
    if (type === 'UAS') return;
    this.#routeSet = message.getHeaders('record-route').toReversed();
    this.refreshTarget(message);
  }

  terminate(): void {
    logger.debug('dialog %s deleted', this.id.toString());
    this.#ua.destroyDialog(this);
    this.#state = Dialog.C.STATUS_TERMINATED;
  }

  hasPendingLocalOffer(): boolean {
    return this.#localOfferState !== 'idle';
  }

  isLocalOfferBlockingRemoteOffer(): boolean {
    return this.#localOfferState === 'active';
  }

  beginLocalOffer(): void {
    this.#localOfferState = 'active';
  }

  beginLocalOfferRetryWait(): void {
    if (this.#localOfferState === 'active') this.#localOfferState = 'waiting-for-retry';
  }

  endLocalOfferRetryWait(): void {
    if (this.#localOfferState === 'waiting-for-retry') this.#localOfferState = 'active';
  }

  endLocalOffer(): void {
    this.#localOfferState = 'idle';
    this.owner.resumeWaitingReOffers?.();
  }

  incrementLocalSequenceNumber(method: string): number {
    this.local_seqnum = (this.local_seqnum ?? 0) + 1;
    if (method === C.INVITE) this.#outgoingAckSeqnum = this.local_seqnum;
    return this.local_seqnum;
  }

  /** The other side is reached where its latest Contact says. */
  refreshTarget(message: IncomingRequest | IncomingResponse): void {
    const contact = message.hasHeader('contact') ? message.parseHeader('contact') : undefined;
    if (contact) this.#remoteTarget = contact.uri;
  }

  /** Gives the request that was sent. A dialog that has ended still sends: a BYE may have to follow the end. */
  sendRequest(method: string, options: DialogRequestOptions = {}): OutgoingRequest {
    const { eventHandlers = {} } = options;
    const request = this.#createRequest(method, options);
    const sender = new DialogRequestSender(this, request, {
      ...eventHandlers,
      onAuthenticated: (repeated) => {
        // Other requests may have taken the next number since.
        numberRequest(repeated, this.incrementLocalSequenceNumber(method));
        eventHandlers.onAuthenticated?.(repeated);
      },
    });
    sender.send();
    return request;
  }

  #createRequest(method: string, options: DialogRequestOptions): OutgoingRequest {
    const { extraHeaders = [], body = null, acknowledged = this.#outgoingAckSeqnum } = options;
    this.local_seqnum ||= Math.floor(Math.random() * 10_000);
    const repeatsInvite = method === C.ACK || method === C.CANCEL;
    const cseq = repeatsInvite ? acknowledged : this.incrementLocalSequenceNumber(method);
    return new OutgoingRequest(
      method,
      this.#remoteTarget,
      this.#ua,
      {
        cseq: cseq ?? undefined,
        call_id: this.id.call_id,
        from_uri: this.#localUri,
        from_tag: this.id.local_tag,
        to_uri: this.#remoteUri,
        to_tag: this.id.remote_tag,
        route_set: this.#routeSet,
      },
      [...extraHeaders],
      body,
    );
  }

  /** Takes every request of the other side within the dialog. Those out of order or in the way of an offer end here. */
  receiveRequest(request: IncomingRequest): void {
    if (!this.#isInSequence(request) || !this.#mayOffer(request)) return;

    if (request.method === C.INVITE) this.#refreshTargetAt(request, Status.ACCEPTED);
    if (request.method === C.NOTIFY) this.#refreshTargetAt(request, Status.COMPLETED);
    if (request.method === C.ACK) this.#incomingAckSeqnum = null;
    if (request.method === C.INVITE) this.#incomingAckSeqnum = request.cseq ?? null;

    this.owner.receiveRequest(request);
  }

  #isInSequence(request: IncomingRequest): boolean {
    const cseq = request.cseq ?? 0;
    if (!this.#remoteSeqnum || cseq > this.#remoteSeqnum) this.#remoteSeqnum = cseq;
    if (cseq === this.#remoteSeqnum) return true;
    // An ACK bears the number of its INVITE, which later requests may have overtaken.
    if (request.method === C.ACK) return cseq === this.#incomingAckSeqnum;
    request.reply(500);
    return false;
  }

  /** Two offers that cross would leave both sides with a description that the other never saw. */
  #mayOffer(request: IncomingRequest): boolean {
    if (!isOfferBearing(request)) return true;
    if (this.#uacPendingReply || this.isLocalOfferBlockingRemoteOffer()) {
      request.reply(491);
      return false;
    }
    if (this.#uasPendingReply) {
      request.reply(500, null, [`Retry-After:${1 + Math.floor(Math.random() * 10)}`]);
      return false;
    }
    if (request.server_transaction) {
      this.#uasPendingReply = true;
      onceAnswered(request.server_transaction, () => {
        this.#uasPendingReply = false;
        this.owner.resumeWaitingReOffers?.();
      });
    }
    return true;
  }

  #refreshTargetAt(request: IncomingRequest, state: TransactionStatus): void {
    const transaction = request.server_transaction;
    if (!transaction || !request.hasHeader('contact')) return;
    const check = () => {
      if (transaction.state !== state) return;
      transaction.off('stateChanged', check);
      this.refreshTarget(request);
    };
    transaction.on('stateChanged', check);
  }
}
