import type { NetworkEventPolicy } from './networkEventsReconnector';
import type { NetworkEventsSubscriber } from './networkEventsSubscriber';
import type { TelephonyFailPolicyOptions } from './telephonyFailPolicy';

/** Times are in ms. */
export type AutoConnectorOptions = {
  timeoutBetweenAttempts?: number;
  checkTelephonyRequestInterval?: number;
  telephonyFailPolicy?: Partial<TelephonyFailPolicyOptions>;
  /** Whether another attempt may follow this error. By default any may. */
  canRetryOnError?: (error: unknown) => boolean;
  /** The window's own events when absent. */
  networkEventsSubscriber?: NetworkEventsSubscriber;
  /** How long the network may be gone before the connection is given up. */
  offlineGraceMs?: number;
  onNetworkChangePolicy?: NetworkEventPolicy;
  onNetworkOnlinePolicy?: NetworkEventPolicy;
};
