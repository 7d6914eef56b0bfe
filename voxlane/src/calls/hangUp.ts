import type { CallEnd } from '../bus/callEvents';

const TIMEOUT = 408;

/** The status code with which the other side explains its BYE. A person who hangs up gives none. */
function readByeStatus({ originator, message }: CallEnd): number | undefined {
  if (originator !== 'remote' || !message || 'status_code' in message || message.method !== 'BYE') return undefined;
  // Other protocols number their causes differently, and may stand in the same header.
  const [, code] = /(?:^|,)\s*SIP\s*;[^,]*?\bcause\s*=\s*(\d+)/i.exec(message.getHeaders('Reason').join(',')) ?? [];
  return code === undefined ? undefined : Number(code);
}

/** The other side heard nothing any more, and says so with its BYE. */
export const hasOtherSideLostCall = (end: CallEnd): boolean => readByeStatus(end) === TIMEOUT;

/** Somebody has hung up, or taken the call back before it was answered. */
export function isHangUp(end: CallEnd): boolean {
  const status = readByeStatus(end) ?? 0;
  const isFault = status === TIMEOUT || (status >= 500 && status < 600);
  return (end.cause === 'Terminated' || end.cause === 'Canceled') && !isFault;
}
