import type { CallSession, RegisteredDialog } from './callSession';
import type { Contact } from './contact';
import type { IncomingRequest } from './messages/incomingMessage';
import type { OutgoingRequest } from './messages/outgoingRequest';
import type { URI } from './messages/uri';
import type { RegisteredTransaction, TransactionRegistry } from './transactions/transaction';
import type { Socket, WeightedSocket } from './transport/socket';

/** What a caller gives to `UA`. */
export type UserAgentOptions = {
  /** Address of record, as in "sip:2001@example.org". */
  uri: string | URI;
  /** One socket, or several of which the heaviest that works is taken. */
  sockets: Socket | WeightedSocket | (Socket | WeightedSocket)[];
  password?: string;
  /** Digest user name; the user part of `uri` when absent. */
  authorization_user?: string;
  /** HA1 and its realm, in place of `password`. */
  ha1?: string;
  realm?: string;
  /** Authorization value of every request, in place of a digest. */
  authorization_jwt?: string;
  display_name?: string;
  user_agent?: string;
  register?: boolean;
  /** Seconds. */
  register_expires?: number;
  session_timers?: boolean;
  session_timers_refresh_method?: 'INVITE' | 'UPDATE';
  /** Seconds. */
  connection_recovery_min_interval?: number;
  connection_recovery_max_interval?: number;
  /** Header lines added to every reply. */
  extra_headers?: string[];
  via_host?: string;
};

/** The configuration as it is read back, with every default filled in. */
export type UserAgentConfiguration = Omit<UserAgentOptions, 'uri'> & {
  uri: URI;
  authorization_user: string;
  user_agent: string;
  register: boolean;
  register_expires: number;
  session_timers: boolean;
  session_timers_refresh_method: 'INVITE' | 'UPDATE';
  connection_recovery_min_interval: number;
  connection_recovery_max_interval: number;
  via_host: string;
  /** 5 characters with which the Call-IDs of this user agent begin, so that it knows its own requests again. */
  telvon_id: string;
};

export const USER_AGENT_STATUS = {
  STATUS_INIT: 0,
  STATUS_READY: 1,
  STATUS_USER_CLOSED: 2,
  STATUS_NOT_READY: 3,
} as const;

export type UserAgentStatus = (typeof USER_AGENT_STATUS)[keyof typeof USER_AGENT_STATUS];

/** The way to the network, as messages and transactions need it. */
export interface MessageSender {
  /** "WSS" or "WS". */
  readonly via_transport: string;
  /** False when there is no connection to send on. */
  send(message: string | { toString(): string }): boolean;
}

/** What the library's own modules (messages, transactions, dialogs, sessions) ask of the user agent. */
export interface UserAgentServices {
  readonly configuration: Readonly<UserAgentConfiguration>;
  readonly status: UserAgentStatus;
  readonly transport: MessageSender;
  readonly contact: Contact;
  readonly _transactions: TransactionRegistry;

  /** Keeps realm and HA1 of an answered challenge, so that the next one needs no password. */
  set(parameter: 'realm' | 'ha1', value: string): void;
  /** The target as a URI, in the domain of this user agent when it names none; nothing when it isn't valid. */
  normalizeTarget(target: string | URI | undefined): URI | undefined;

  newTransaction(transaction: RegisteredTransaction): void;
  destroyTransaction(transaction: RegisteredTransaction): void;
  newDialog(dialog: RegisteredDialog): void;
  destroyDialog(dialog: RegisteredDialog): void;
  /** Records the session under its id and announces it with the event "newRTCSession". */
  newRTCSession(session: CallSession, event: NewCallSessionEvent): void;
  destroyRTCSession(session: CallSession): void;
}

export type NewCallSessionEvent<Session = CallSession> = {
  originator: 'local' | 'remote';
  session: Session;
  request: IncomingRequest | OutgoingRequest;
};
