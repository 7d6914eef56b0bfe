import type { ConnectionKind, ConnectionState } from '../connection';

/** `nameCallSource` names the one called to the user; `numberToCall` is what the user or a link gave. */
export interface CallRequest {
  nameCallSource?: string;
  numberToCall: string;
  /** A link outside the window wants the call. */
  isByLink?: boolean;
}

export interface GroupCallRequest {
  participants: string[];
  description: string;
  active: boolean;
}

export interface StreamRequest {
  streamId: string;
}

/** What the user or a link has dialled, as far as a call needs it. */
export interface DialedCall {
  readonly conference: string | undefined;
  readonly pin: string | undefined;
  /** The server that the value names, if it names one. */
  readonly sipServerUrl: string | undefined;
  readonly isValid: boolean;
  readonly isValidConference: boolean;
  readonly isValidDialedConferenceOnly: boolean;
  /** Holds for the empty value too. */
  readonly isDialedUrlOrIp: boolean;
  readonly isDialedUrlOrIpOnly: boolean;
  setDialedValue(text: string): void;
}

export type KindOfCall =
  | { isPossibleCall: true; kind: 'authorizedUser' | 'anonymousUser' | 'urlOrIp' }
  | { isPossibleCall: false; reason: 'callToOwnNumber' | 'busyOutgoingCall' | 'notPossibleCall' };

interface CallableHistoryItem {
  isGroupCall: boolean;
  numberToCall?: string;
  groupCallNumbers?: readonly string[];
}

/** How screens ask for a call. The user is asked first where another call stands in the way. */
export interface CallEntryPoints {
  callToServerByNumberWithConditionalConfirm(numberToCall: string, nameCallSource?: string): Promise<void>;
  callToServerByLink(link: string): Promise<void>;
  callToServerByHistoryItem(item: CallableHistoryItem, source: { nameCallSource?: string }): Promise<void>;
  /** Asks also outside a call. */
  callToServerByHistoryItemWithFullConfirmation(
    item: CallableHistoryItem,
    source: { nameCallSource?: string },
  ): Promise<void>;
  navigateToGroupCall(numbers: string[]): void;
  createTemporaryConferenceAndCall(participants: string[]): Promise<void>;
  goToStream(streamId: string): Promise<void>;
  requestHangUp(): Promise<void>;
  acceptRequestedWordToStream(number: string): Promise<void>;
}

/** The page's two connections. Neither is there before the root has made it, or after its end. */
export type Connections = Record<ConnectionKind, { get(): ConnectionState | undefined; require(): ConnectionState }>;

export type GroupCallCreator = { user: string; displayName?: string };

export type DescribeTemporaryConference = (call: { participants: string[]; creator: GroupCallCreator }) => string;
