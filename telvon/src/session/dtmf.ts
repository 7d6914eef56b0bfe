/*
 * Sends and receives single telephone keys as INFO requests within a call. An outgoing tone is
 * checked, announced to the session and then sent; an incoming one is answered first, then parsed,
 * and announced only if its key is valid. The two functions at the end do the checks of status and
 * key, and are exported so that callers can run them before a tone object exists.
 */
import { EventEmitter } from 'eventemitter3';

import { C as SIP } from '../constants';
import { InvalidStateError } from '../exceptions';
import { Logger } from '../logger';
import type { IncomingRequest, IncomingResponse } from '../messages/incomingMessage';
import type { OutcomeEvents } from './info';
import type { RTCSession } from './rtcSession';
import { isEstablishedStatus, SESSION_STATUS, type SessionStatus } from './status';

const logger = new Logger('RTCSession:DTMF');

/** Milliseconds. */
export const C = {
  MIN_DURATION: 70,
  MAX_DURATION: 6000,
  DEFAULT_DURATION: 100,
  MIN_INTER_TONE_GAP: 50,
  DEFAULT_INTER_TONE_GAP: 500,
} as const;

export type DTMFOptions = {
  extraHeaders?: readonly string[];
  eventHandlers?: { onFailed?: () => void };
  duration?: number;
};

/** One key of the telephone, pressed here or on the other side. */
export class DTMF extends EventEmitter<OutcomeEvents> {
  direction: 'outgoing' | 'incoming' | undefined;
  tone: string | undefined;
  duration: number | undefined;
  request: IncomingRequest | undefined;

  constructor(private readonly session: RTCSession) {
    super();
  }

  send(tone: string | number, options: DTMFOptions = {}): void {
    if (tone === undefined) throw new TypeError('Not enough arguments');
    this.direction = 'outgoing';
    const { session } = this;
    checkToneStatus(session.status);
    this.tone = normalizeTone(tone);
    // The limits in `C` are not applied here; a caller has to bring the duration into range
    // beforehand.
    this.duration = options.duration ?? C.DEFAULT_DURATION;

    // Announced before the request goes out, so that a listener can still subscribe to the outcome
    // of this tone.
    session.newDTMF({ originator: 'local', dtmf: this });
    session.sendRequest(SIP.INFO, {
      extraHeaders: [...(options.extraHeaders ?? []), 'Content-Type: application/dtmf-relay'],
      body: `Signal=${this.tone}\r\nDuration=${this.duration}`,
      eventHandlers: {
        onSuccessResponse: (response) => this.emit('succeeded', { originator: 'remote', response }),
        // A refusal concerns this tone only and is emitted on it. The three failures below concern
        // the whole call and go to the session instead.
        onErrorResponse: (response) => {
          options.eventHandlers?.onFailed?.();
          this.emit('failed', { originator: 'remote', response: response as IncomingResponse });
        },
        onTransportError: () => session.onTransportError(),
        onRequestTimeout: () => session.onRequestTimeout(),
        onDialogError: () => session.onDialogError(),
      },
    });
  }

  init_incoming(request: IncomingRequest): void {
    this.direction = 'incoming';
    this.request = request;
    // The answer does not depend on the body: a tone that is discarded below has been answered
    // with 200 too.
    request.reply(200);
    const [first = '', second = ''] = (request.body ?? '').split('\n');
    // R, the key for a call back, can be sent but is not taken.
    this.tone = /^Signal\s*=\s*([0-9A-D#*])/.exec(first)?.[1];
    // At most four digits are read, so "12345" gives 1234. A missing line gives NaN, and that and
    // 0 both fall back to 100.
    this.duration = Number(/^Duration\s?=\s?(\d{1,4})/.exec(second)?.[1]) || C.DEFAULT_DURATION;
    if (this.tone) this.session.newDTMF({ originator: 'remote', dtmf: this, request });
    else logger.debug('invalid INFO DTMF received, discarded');
  }
}

/**
 * Besides an established call, one that has received a provisional answer will do, so keys can be
 * pressed before the other side picks up.
 */
export function checkToneStatus(status: SessionStatus): void {
  if (!isEstablishedStatus(status) && status !== SESSION_STATUS.STATUS_1XX_RECEIVED)
    throw new InvalidStateError(status);
}

/**
 * Exactly one key comes back, in upper case: "a" gives "A" and 7 gives "7". The number 12 becomes
 * "12" and is refused for its length; values of other types become an empty text and are refused
 * as well.
 */
export function normalizeTone(tone: unknown): string {
  const text = typeof tone === 'string' ? tone.toUpperCase() : typeof tone === 'number' ? String(tone) : '';
  if (!/^[0-9A-DR#*]$/.test(text)) throw new TypeError(`Invalid tone: ${String(tone)}`);
  return text;
}
