import { isValidString } from '@pelora/utils';

import type { CallStatus } from '../session/sessionSnapshot';
import { hasPeerToPeer, hasPurgatory } from '../tools/rooms';

/** What a state may tell of the current call. */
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

type KnownToken = { token: string; conference: string; isRefused?: boolean };

/** All that is known of the call. It comes from several sides and in any order. */
export type CallFacts = Omit<CallRecord, 'token' | 'conferenceForToken'> & {
  /** As they came, the newest last. */
  tokens?: readonly KnownToken[];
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
export function resolveCallStatus(facts: CallFacts): CallStatus {
  const { number, answer, room, participantName, startedTimestamp } = facts;
  if (facts.pendingDisconnect) return 'call:disconnecting';
  if (facts.isConfirmed && isForPresentation(facts.extraHeaders)) return 'call:presentationCall';
  const isPlaced = isValidString(number) && typeof answer === 'boolean';
  if (isPlaced && isValidString(room) && isValidString(participantName) && Number.isFinite(startedTimestamp)) {
    if (findToken(facts) && !hasPurgatory(room)) return 'call:inRoom';
    if (facts.isDirectPeerToPeer === true) return 'call:directP2pRoom';
    if (hasPeerToPeer(room)) return 'call:p2pRoom';
    return hasPurgatory(room) ? 'call:purgatory' : 'call:roomPendingAuth';
  }
  return isPlaced ? 'call:connecting' : 'call:idle';
}

export function resolveStateContext(status: CallStatus, facts: CallFacts): CallStateContexts[CallStatus] {
  const { token, conference: conferenceForToken } = findToken(facts) ?? {};
  const known: CallRecord = { ...facts, token, conferenceForToken };
  const context = Object.fromEntries(CONTEXT_FIELDS[status].map((field) => [field, known[field]]));
  return context as CallStateContexts[CallStatus];
}

export type EnteredRoom = {
  room: string;
  participantName: string;
  token?: string;
  isDirectPeerToPeer?: boolean;
};

export function enterRoom(facts: CallFacts, { room, participantName, token, isDirectPeerToPeer }: EnteredRoom) {
  const next: CallFacts = { ...startClock(facts), room, participantName };
  if (typeof isDirectPeerToPeer === 'boolean') next.isDirectPeerToPeer = isDirectPeerToPeer;
  if (isValidString(token)) {
    next.tokens = addToken(facts.tokens?.filter(isFor(room)), { token, conference: room });
  } else if (hasPurgatory(room) || hasPeerToPeer(room) || isDirectPeerToPeer) {
    delete next.tokens;
  }
  return next;
}

export type IssuedToken = { token: string; conference: string; participantName: string };

/**
 * Anybody in the conference can have such a token sent, so it renames nobody, and one for another room waits until that
 * room is entered.
 */
export function takeToken(facts: CallFacts, { token, conference, participantName }: IssuedToken): CallFacts {
  // What the room calls its participant has lost its letter case on the way.
  const isOwn = facts.participantName?.toLowerCase() === participantName.toLowerCase();
  // The server also refuses a good one for a moment, while it changes the participant's role. It must not be lost for that.
  const inUse = findToken(facts);
  const known = facts.tokens?.map((issued) => (issued === inUse ? { ...issued, isRefused: false } : issued));
  return {
    ...facts,
    participantName: isOwn ? participantName : facts.participantName,
    tokens: addToken(known, { token, conference }),
  };
}

/** The newest may have been refused for a moment only, and the older ones have expired: it is tried again after each. */
export function refuseToken(facts: CallFacts, refused: string): CallFacts {
  const newest = listOwnTokens(facts).at(-1);
  const tokens = facts.tokens?.map((issued) => {
    if (issued.token === refused) return { ...issued, isRefused: true };
    return issued === newest ? { ...issued, isRefused: false } : issued;
  });
  return { ...facts, tokens };
}

/** So many renewals are honest; more of them are a flood, of which only the newest is kept. */
const MAX_TOKENS = 20;

function addToken(tokens: readonly KnownToken[] = [], added: KnownToken): readonly KnownToken[] {
  const others = tokens.filter(({ token, conference }) => token !== added.token || !isFor(conference)(added));
  return [...others.slice(0, MAX_TOKENS - 1), added];
}

/** A room's name has lost its letter case on the way, a token's conference has not. */
const isFor =
  (room: string) =>
  ({ conference }: KnownToken) =>
    conference.toLowerCase() === room.toLowerCase();

function listOwnTokens({ room, tokens = [] }: CallFacts): readonly KnownToken[] {
  return room === undefined ? [] : tokens.filter(isFor(room));
}

/**
 * The newest, until the server refuses it: then the first that it has not refused, since forged ones come after the good
 * one. If it refuses them all, the newest again.
 */
function findToken(facts: CallFacts): KnownToken | undefined {
  const own = listOwnTokens(facts);
  const newest = own.at(-1);
  return newest?.isRefused ? (own.find(({ isRefused }) => !isRefused) ?? newest) : newest;
}

/** The time of a call counts from the first sign that it is one. */
export function startClock(facts: CallFacts): CallFacts {
  return Number.isFinite(facts.startedTimestamp) ? facts : { ...facts, startedTimestamp: Date.now() };
}
