/*
 * Types the news of the automatic connecting and lists the same names as values for use at run
 * time. Failed checks come with their count and level, so a listener needn't keep its own.
 */
import { listNames } from './listNames';

/** How serious it is that the server doesn't answer. */
export type EscalationLevel = 'none' | 'warning' | 'critical';

/**
 * Common to both check events; only 'telephony-check-failure' adds whether a reconnect is due and
 * the delay.
 */
type TelephonyCheckFailure = { failCount: number; escalationLevel: EscalationLevel; error: unknown };

export type AutoConnectorEvents = {
  'before-attempt': Record<string, never>;
  /**
   * `undefined` lets `trigger` be called with the name alone, while `Record<string, never>` asks
   * for an empty object.
   */
  success: undefined;
  'failed-all-attempts': unknown;
  'cancelled-attempts': unknown;
  'changed-attempt-status': { isInProgress: boolean };
  'stop-attempts-by-error': unknown;
  'limit-reached-attempts': Error;
  'telephony-check-failure': TelephonyCheckFailure & { shouldRequestReconnect: boolean; nextRetryDelayMs: number };
  'telephony-check-escalated': TelephonyCheckFailure;
  /** Pings fail during a call. */
  'signaling-unstable': { failCount: number };
  'signaling-restored': Record<string, never>;
};

export const AUTO_CONNECTOR_EVENT_NAMES = listNames<AutoConnectorEvents>()([
  'before-attempt',
  'success',
  'failed-all-attempts',
  'cancelled-attempts',
  'changed-attempt-status',
  'stop-attempts-by-error',
  'limit-reached-attempts',
  'telephony-check-failure',
  'telephony-check-escalated',
  'signaling-unstable',
  'signaling-restored',
]);
