import { EventEmitter } from 'eventemitter3';

import type { CallSession, Originator } from '../callSession';
import { C as SIP, causes, type Cause } from '../constants';
import { Dialog, createDialogId, type DialogRequestOptions, type DialogType } from '../dialog/dialog';
import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import type { NameAddrHeader } from '../messages/nameAddrHeader';
import type { OutgoingRequest } from '../messages/outgoingRequest';
import type { UserAgentServices } from '../userAgentServices';
import type { SessionEvents } from './callOptions';
import { logger } from './logger';
import { isEstablishedStatus, SESSION_STATUS, type SessionStatus } from './status';

type EventName = keyof SessionEvents;

/**
 * What a call is, whoever placed it: its status, its dialogs, its events and its end. Members with an underscore are for
 * the library's own modules.
 */
export abstract class SessionBase extends EventEmitter<SessionEvents> implements CallSession {
  static readonly C = SESSION_STATUS;
  readonly C = SESSION_STATUS;
  readonly causes = causes;

  id: string | null = null;
  status: SessionStatus = SESSION_STATUS.STATUS_NULL;
  direction: 'outgoing' | 'incoming' | null = null;
  /** Free for the caller. */
  data: Record<string, unknown> = {};
  /** Text of this side's Contact header. */
  contact: string | null = null;
  /** The first INVITE, sent or received. */
  request: OutgoingRequest | IncomingRequest | null = null;
  dialog: Dialog | null = null;
  /** One for each place where an own call rings, by id. */
  readonly earlyDialogs = new Map<string, Dialog>();
  local_identity: NameAddrHeader | null = null;
  remote_identity: NameAddrHeader | null = null;
  start_time: Date | null = null;
  end_time: Date | null = null;
  #isConfirmed = false;
  #isReleased = false;
  readonly #releases: (() => void)[] = [];

  constructor(readonly ua: UserAgentServices) {
    super();
    logger.debug('new');
  }

  abstract init_incoming(request: IncomingRequest): void;
  abstract receiveRequest(request: IncomingRequest): void;
  abstract handleUserAgentStop(): void;

  /** Hands over what has to end with the call. */
  protected own(release: () => void): void {
    this.#releases.push(release);
  }

  /** From the moment the call was answered until it ends. */
  isEstablished(): boolean {
    return isEstablishedStatus(this.status);
  }

  isEnded(): boolean {
    return this.status === this.C.STATUS_CANCELED || this.status === this.C.STATUS_TERMINATED;
  }

  override emit<Name extends EventName>(event: Name, ...record: EventEmitter.EventArgs<SessionEvents, Name>): boolean {
    logger.debug('emit "%s"', event);
    return super.emit(event, ...record);
  }

  /** Nothing when the message names no address for further requests. */
  _createDialog(message: IncomingRequest | IncomingResponse, type: DialogType, state?: 1 | 2): Dialog | undefined {
    try {
      return new Dialog(this, message, type, state);
    } catch (error) {
      logger.debug((error as Error).message);
      return undefined;
    }
  }

  /** The call rings somewhere, and can already be spoken to there. */
  _keepEarlyDialog(response: IncomingResponse): void {
    if (this.earlyDialogs.has(createDialogId(response, 'UAC').toString())) return;
    const dialog = this._createDialog(response, 'UAC');
    if (dialog) this.earlyDialogs.set(dialog.id.toString(), dialog);
  }

  /** Makes the dialog of the final answer the one of the call. False when there can be none. */
  _confirmDialog(message: IncomingRequest | IncomingResponse, type: DialogType): boolean {
    const early = this.earlyDialogs.get(createDialogId(message, type).toString());
    early?.update(message, type);
    this.dialog = early ?? this._createDialog(message, type) ?? null;
    if (!this.dialog) return false;
    for (const other of this.earlyDialogs.values()) if (other !== early) other.terminate();
    this.earlyDialogs.clear();
    return true;
  }

  sendRequest(method: string, options?: DialogRequestOptions): OutgoingRequest | undefined {
    logger.debug('sendRequest()');
    const dialog = this.dialog ?? this.earlyDialogs.values().next().value;
    if (!dialog) logger.warn('sendRequest() | no valid early dialog found');
    return dialog?.sendRequest(method, options);
  }

  /** Confirms a 2xx to an INVITE, within the dialog that this very answer belongs to. */
  _acknowledge(response: IncomingResponse, dialog = this.dialog): void {
    dialog?.sendRequest(SIP.ACK, { acknowledged: response.cseq, extraHeaders: this.#repeatCredentials(response) });
  }

  /** A server can't ask who sends an ACK, so it wants to see what the INVITE has shown. */
  #repeatCredentials({ cseq }: IncomingResponse): string[] {
    const { request } = this;
    if (!request || request.cseq !== cseq) return [];
    return ['Authorization', 'Proxy-Authorization'].flatMap((name) =>
      request.getHeaders(name).map((value) => `${name}: ${value}`),
    );
  }

  _newRTCSession(originator: 'local' | 'remote', request: IncomingRequest | OutgoingRequest): void {
    logger.debug('newRTCSession()');
    this.ua.newRTCSession(this, { originator, session: this, request });
  }

  _connecting(request: OutgoingRequest): void {
    logger.debug('session connecting');
    this.emit('connecting', { request });
  }

  _progress(originator: Originator, response: IncomingResponse | null): void {
    logger.debug('session progress');
    this.emit('progress', { originator, response });
  }

  _accepted(originator: Originator, response: IncomingResponse | null = null): void {
    logger.debug('session accepted');
    this.start_time = new Date();
    this.emit('accepted', { originator, response });
  }

  /** Only the ACK of the first INVITE counts. */
  _confirmed(originator: Originator, ack: IncomingRequest | null = null): void {
    if (this.#isConfirmed) return;
    logger.debug('session confirmed');
    this.#isConfirmed = true;
    this.emit('confirmed', { originator, ack });
  }

  _ended(originator: Originator, message: IncomingRequest | IncomingResponse | null, cause: Cause): void {
    logger.debug('session ended');
    this.end_time = new Date();
    this._close();
    this.emit('ended', { originator, message, cause });
  }

  _failed(originator: Originator, message: IncomingRequest | IncomingResponse | null, cause: Cause): void {
    logger.debug('session failed');
    this.emit('_failed', { originator, message, cause });
    this._close();
    this.emit('failed', { originator, message, cause });
  }

  /** Lets go of all that the call held. Once; an ended call never starts again. */
  _close(): void {
    logger.debug('close()');
    this.status = this.C.STATUS_TERMINATED;
    if (this.#isReleased) return;
    this.#isReleased = true;
    for (const release of this.#releases) release();
    for (const dialog of [this.dialog, ...this.earlyDialogs.values()]) dialog?.terminate();
    this.dialog = null;
    this.earlyDialogs.clear();
    this.ua.destroyRTCSession(this);
  }
}
