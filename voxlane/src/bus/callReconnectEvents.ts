/*
 * Types what can be told while a broken call is placed again, from arming to the end, and lists
 * the same names as values. The events of an attempt carry its number, so a listener needn't
 * count.
 */
import type { CallEnd } from './callEvents';
import { listNames } from './listNames';

/** The placing again of a call that the network has broken. */
export type CallReconnectEvents = {
  armed: Record<string, never>;
  disarmed: Record<string, never>;
  'failure-detected': { cause: CallEnd['cause']; originator: CallEnd['originator']; attempt: number };
  'attempt-scheduled': { attempt: number; delayMs: number };
  'attempt-started': { attempt: number };
  'attempt-succeeded': { attempt: number };
  'attempt-failed': { attempt: number; error: unknown };
  'waiting-signaling': { timeoutMs: number };
  'limit-reached': { attempts: number };
  cancelled: { reason: string };
  'status-changed': { isReconnecting: boolean };
  'termination-classified': { decision: 'redial' | 'finish'; event: CallEnd };
  /**
   * `reason` tells the two apart: the number of attempts comes with 'limit-reached', the error
   * with 'error-terminal'.
   */
  terminal: { reason: 'limit-reached'; attempts: number } | { reason: 'error-terminal'; error: unknown };
};

export const CALL_RECONNECT_EVENT_NAMES = listNames<CallReconnectEvents>()([
  'armed',
  'disarmed',
  'failure-detected',
  'attempt-scheduled',
  'attempt-started',
  'attempt-succeeded',
  'attempt-failed',
  'waiting-signaling',
  'limit-reached',
  'cancelled',
  'status-changed',
  'termination-classified',
  'terminal',
]);
