import type { CallEndEvent } from '@pelora/telvon';

import { createConnectorLogger } from '../logger';

const log = createConnectorLogger('DisconnectCause');

const HEADER_NAME = 'X-PELORA-DISCONNECT-CAUSE';

/** Why the server ended a call, by code. */
export const DISCONNECT_CAUSES = {
  1000: 'INSUFFICIENT_LICENSES',
  1001: 'P2P_NO_ANSWER',
  1002: 'ROOM_CONNECTION_LIMIT',
  1003: 'DISCONNECTED_BY_MODERATOR',
  1004: 'CONFERENCE_FINISHED',
  1006: 'P2P_REMOTE_UNAVAILABLE',
  1007: 'MODERATOR_LEFT',
  1008: 'ANONYMOUS_CONNECTION_FORBIDDEN',
  1009: 'MODERATOR_REQUIRED',
} as const;

export type DisconnectCauseKey = (typeof DISCONNECT_CAUSES)[keyof typeof DISCONNECT_CAUSES];

/** `raw` is the text as received; the rest only as far as it was understood. */
export type DisconnectCause = { raw: string; code?: number; key?: DisconnectCauseKey };

/** Adds the server's reason to the end of a call, where a BYE or CANCEL of the server brought one. */
export function readDisconnectCause<Event extends Pick<CallEndEvent, 'originator' | 'message'>>(
  event: Event,
): Event & { disconnectCause?: DisconnectCause } {
  const { originator, message } = event;
  if (originator !== 'remote' || !message || 'status_code' in message) return event;
  if (message.method !== 'BYE' && message.method !== 'CANCEL') return event;
  const raw = message.getHeader(HEADER_NAME);
  if (raw === undefined) return event;

  const disconnectCause = parseDisconnectCause(raw);
  log('received disconnect cause', {
    ...disconnectCause,
    method: message.method,
    callId: message.getHeader('Call-ID'),
    cseq: message.getHeader('CSeq'),
  });
  return { ...event, disconnectCause };
}

/** The caller's server takes the call back since another device of the account has answered it. */
export function isTakenElsewhere({ originator, message }: Pick<CallEndEvent, 'originator' | 'message'>): boolean {
  if (originator !== 'remote' || !message || 'status_code' in message || message.method !== 'CANCEL') return false;
  return message.getHeaders('Reason').some((reason) => /(^|,)\s*SIP\s*;\s*cause\s*=\s*200\b/i.test(reason));
}

function parseDisconnectCause(raw: string): DisconnectCause {
  const text = raw.trim();
  const code = Number(text);
  if (!/^[+-]?\d+$/.test(text) || !Number.isSafeInteger(code)) return { raw };
  const keys: Partial<Record<number, DisconnectCauseKey>> = DISCONNECT_CAUSES;
  return { raw, code, key: keys[code] };
}
