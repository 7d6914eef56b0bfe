import type { ConnectionConfiguration } from './connectionParameters';

export type ConnectionStatus =
  | 'connection:idle'
  /** The parameters are being awaited. */
  | 'connection:preparing'
  | 'connection:connecting'
  /** The transport is up, and the registration is awaited. */
  | 'connection:connected'
  | 'connection:registered'
  /** Ready for calls. */
  | 'connection:established'
  | 'connection:disconnecting'
  | 'connection:disconnected';

export type ConnectionContext = { connectionConfiguration: ConnectionConfiguration | undefined };
