import type { ConnectionConfiguration } from './connectionParameters';

export const CONNECTION_STATUSES = [
  'connection:idle',
  /** The parameters are being awaited. */
  'connection:preparing',
  'connection:connecting',
  /** The transport is up, and the registration is awaited. */
  'connection:connected',
  'connection:registered',
  /** Ready for calls. */
  'connection:established',
  'connection:disconnecting',
  'connection:disconnected',
] as const;
export type ConnectionStatus = (typeof CONNECTION_STATUSES)[number];

export type ConnectionContext = { connectionConfiguration: ConnectionConfiguration | undefined };
