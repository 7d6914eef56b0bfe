import type { ConnectionParametersSource, ConnectOptions } from '../connection/connectionParameters';

export const AUTO_CONNECTOR_STATUSES = [
  'idle',
  'disconnecting',
  /** Decides whether one more attempt is allowed. */
  'attemptingGate',
  'attemptingConnect',
  'waitingBeforeRetry',
  'connectedMonitoring',
  /** Out of attempts: asks now and then whether the server answers at all. */
  'telephonyChecking',
  'errorTerminal',
] as const;
export type AutoConnectorStatus = (typeof AUTO_CONNECTOR_STATUSES)[number];

export type AutoConnectParameters = { getParameters: ConnectionParametersSource; options?: ConnectOptions };

export type AutoConnectorContext = {
  parameters?: AutoConnectParameters;
  afterDisconnect: 'idle' | 'attempt';
  stopReason?: 'halted' | 'cancelled' | 'failed';
  lastError?: unknown;
};
