import { isValidString } from '@pelora/utils';

import type { CallStatus } from '../session/sessionSnapshot';
import { hasPeerToPeer, hasPurgatory } from '../tools/rooms';

/** What is known of the current call. It comes from several sides and in any order. */
export type CallRecord = {
  /** The dialled number, or the caller's. */
  number?: string;
  /** The other side called. */
  answer?: boolean;
  extraHeaders?: readonly string[];
  /** Where the server has put the call, and under which name. */
  room?: string;
  participantName?: string;
  token?: string;
  conferenceForToken?: string;
  isDirectPeerToPeer?: boolean;
  /** Milliseconds since the epoch. */
  startedTimestamp?: number;
  isConfirmed?: boolean;
  pendingDisconnect?: boolean;
};

type Placed = { number: string; answer: boolean };
type InRoom = Placed & { room: string; participantName: string; startedTimestamp: number };

/** What a state tells of its call. */
export type CallStateContexts = {
  'call:idle': Record<string, never>;
  'call:connecting': Placed & { extraHeaders?: readonly string[] };
  'call:presentationCall': Placed & { startedTimestamp: number };
  'call:roomPendingAuth': InRoom;
  'call:purgatory': InRoom;
  'call:p2pRoom': InRoom;
  'call:directP2pRoom': InRoom & { isDirectPeerToPeer: true };
  'call:inRoom': InRoom & { token: string; conferenceForToken: string };
  'call:disconnecting': Record<string, never>;
};

const CONTEXT_FIELDS: { [Status in CallStatus]: readonly (keyof CallRecord)[] } = {
  'call:idle': [],
  'call:connecting': ['number', 'answer', 'extraHeaders'],
  'call:presentationCall': ['number', 'answer', 'startedTimestamp'],
  'call:roomPendingAuth': ['number', 'answer', 'room', 'participantName', 'startedTimestamp'],
  'call:purgatory': ['number', 'answer', 'room', 'participantName', 'startedTimestamp'],
  'call:p2pRoom': ['number', 'answer', 'room', 'participantName', 'startedTimestamp'],
  'call:directP2pRoom': ['number', 'answer', 'room', 'participantName', 'startedTimestamp', 'isDirectPeerToPeer'],
  'call:inRoom': ['number', 'answer', 'room', 'participantName', 'startedTimestamp', 'token', 'conferenceForToken'],
  'call:disconnecting': [],
};

const PRESENTATION_CALL_HEADER = 'x-pelora-presentation-call: yes';

/** The client has placed this call only to present in it. */
function isForPresentation(extraHeaders: readonly string[] | undefined): boolean {
  if (!Array.isArray(extraHeaders) || !extraHeaders.every(isValidString)) return false;
  return extraHeaders.some((header) => header.trim().toLowerCase() === PRESENTATION_CALL_HEADER);
}

/** Where the facts put the call. */
export function resolveCallStatus(facts: CallRecord): CallStatus {
  const { number, answer, room, participantName, startedTimestamp, token, conferenceForToken } = facts;
  if (facts.pendingDisconnect) return 'call:disconnecting';
  if (facts.isConfirmed && isForPresentation(facts.extraHeaders)) return 'call:presentationCall';
  const isPlaced = isValidString(number) && typeof answer === 'boolean';
  if (isPlaced && isValidString(room) && isValidString(participantName) && Number.isFinite(startedTimestamp)) {
    // The room's name has lost its letter case on the way, the token's conference has not.
    const hasToken = isValidString(token) && conferenceForToken?.toLowerCase() === room.toLowerCase();
    if (hasToken && !hasPurgatory(room)) return 'call:inRoom';
    if (facts.isDirectPeerToPeer === true) return 'call:directP2pRoom';
    if (hasPeerToPeer(room)) return 'call:p2pRoom';
    return hasPurgatory(room) ? 'call:purgatory' : 'call:roomPendingAuth';
  }
  return isPlaced ? 'call:connecting' : 'call:idle';
}

export function resolveStateContext(status: CallStatus, facts: CallRecord): CallStateContexts[CallStatus] {
  const context = Object.fromEntries(CONTEXT_FIELDS[status].map((field) => [field, facts[field]]));
  return context as CallStateContexts[CallStatus];
}

export type EnteredRoom = {
  room: string;
  participantName: string;
  token?: string;
  isDirectPeerToPeer?: boolean;
};

export function enterRoom(facts: CallRecord, { room, participantName, token, isDirectPeerToPeer }: EnteredRoom) {
  const next: CallRecord = { ...startClock(facts), room, participantName };
  if (typeof isDirectPeerToPeer === 'boolean') next.isDirectPeerToPeer = isDirectPeerToPeer;
  if (isValidString(token)) {
    next.token = token;
    next.conferenceForToken = room;
  } else if (hasPurgatory(room) || hasPeerToPeer(room) || isDirectPeerToPeer) {
    delete next.token;
    delete next.conferenceForToken;
  }
  return next;
}

/** The time of a call counts from the first sign that it is one. */
export function startClock(facts: CallRecord): CallRecord {
  return Number.isFinite(facts.startedTimestamp) ? facts : { ...facts, startedTimestamp: Date.now() };
}
