import { createConnectorLogger } from '../logger';
import type { ServerSocket } from '../telvon';

const log = createConnectorLogger('stringifyMessage');

export const EErrorTypes = {
  CONNECT_SERVER_FAILED: 'CONNECT_SERVER_FAILED',
  WRONG_USER_OR_PASSWORD: 'WRONG_USER_OR_PASSWORD',
  BAD_MEDIA_ERROR: 'BAD_MEDIA_ERROR',
  NOT_FOUND_ERROR: 'NOT_FOUND_ERROR',
  WS_CONNECTION_FAILED: 'WS_CONNECTION_FAILED',
  CONNECT_SERVER_FAILED_BY_LINK: 'CONNECT_SERVER_FAILED_BY_LINK',
} as const;
export type EErrorTypes = keyof typeof EErrorTypes;

/** Why a connection or a call failed, as far as the many kinds of failure say so. */
export type ConnectionFailure = {
  code?: string | number;
  cause?: string;
  originator?: string;
  /** A text, or the SIP message that ended the attempt. */
  message?: unknown;
  url?: string;
  socket?: Partial<Pick<ServerSocket, 'isConnected' | 'isConnecting'>>;
};

export type ErrorValues = { code: string; cause: string; message: string; link?: string };

const UNKNOWN_ERROR: ConnectionFailure = { message: 'Unknown error' };

/** Whom or what the attempt was meant for. */
export function getLinkError({ cause, message, url }: ConnectionFailure): string | undefined {
  const isAboutCallee = cause === 'Bad Media Description' || cause === 'Not Found';
  const uri = isAboutCallee ? (message as { to?: { uri?: { user?: string; host?: string } } } | null)?.to?.uri : null;
  return uri ? `${uri.user}@${uri.host}` : url;
}

export function getTypeFromError(failure: ConnectionFailure = UNKNOWN_ERROR): EErrorTypes {
  switch (failure.cause) {
    case 'Forbidden':
      return 'WRONG_USER_OR_PASSWORD';
    case 'Bad Media Description':
      return 'BAD_MEDIA_ERROR';
    case 'Not Found':
      return 'NOT_FOUND_ERROR';
    default:
  }
  const { socket } = failure;
  if (socket?.isConnected?.() === false && !socket.isConnecting?.()) return 'WS_CONNECTION_FAILED';
  return getLinkError(failure) ? 'CONNECT_SERVER_FAILED_BY_LINK' : 'CONNECT_SERVER_FAILED';
}

/** What can be shown of a failure. */
export function getValuesFromError(failure: ConnectionFailure = UNKNOWN_ERROR): ErrorValues {
  const { code, cause, message } = failure;
  const link = getLinkError(failure);
  return {
    code: code ? String(code) : '',
    cause: cause ?? '',
    message: stringifyMessage(message),
    ...(link && { link }),
  };
}

/** How a SIP request holds on to this client's side. From there a way leads to the password of the account. */
const OWN_SIDE = ['ua', 'transport', 'server_transaction'];

function stringifyMessage(message: unknown): string {
  if (message === null || message === undefined) return '';
  if (typeof message !== 'object') return (message as string | number).toString();
  try {
    return JSON.stringify(message, (name, value: unknown) => (OWN_SIDE.includes(name) ? undefined : value));
  } catch (error) {
    log('failed to stringify message', error);
    return '';
  }
}
