/*
 * Requests about the people in a conference: reading them by page or singly, calling, adding,
 * moving and disconnecting them, and switching their microphones, cameras and places on the
 * mosaic. A page passes through two steps: the answer is turned into records with the server's own
 * time, then some of the disconnected are filtered out and the total is lowered to match. Several
 * operations for one number are made from those for many by wrapping the number in a list. Failed
 * calls are rewritten into errors that can be shown to people.
 */
import type { AbortableRequest } from '@pelora/async';
import { createNotSupportedError, hasAborted, type JsonAnswer } from '@pelora/fetch-json';

import { createNoAnswerError, createNotExistParticipantError, readErrorJson } from '../errors';
import { abortable, generated, promised, replaceRun, RINGING_TIMEOUT, type ServerCall } from '../transport/operation';
import { mapRequest } from '../transport/requests';
import type { GeneratedResponse } from '../transport/customInstance';
import type { InConference } from './conferenceControl';
import { type ParticipantRecord, readName, type ServerParticipant, toParticipantRecord } from './participantRecord';

/**
 * Only `ok` counts as success in requestFastCall. `fail` has an error of its own, and `noanswer`
 * needs no test, since whatever is neither of the two is treated as no answer.
 */
export enum EResponseFastCall {
  ok = 'ok',
  noanswer = 'noanswer',
  fail = 'fail',
}

/** Someone in the waiting room. */
export type PurgatoryParticipant = { number: string; name: string };

export type ParticipantsPage = {
  participants: ParticipantRecord[];
  purgatoryParticipants?: PurgatoryParticipant[];
  /**
   * Comes from the `X-Total-Count` header, or is 0 without it; requestParticipants then lowers it
   * by those it drops from this page.
   */
  total: number;
  totalOnline: number;
  maxParticipants: number;
  /** In seconds since the epoch. */
  currentTimestamp: number;
};

type ParticipantsQuery = {
  limit?: number | string;
  offset?: number | string;
  /** "withAnonymousEnabled" is for moderators. */
  filter?: 'online' | 'withAnonymousEnabled' | (string & {});
  type?: string;
};

type ParticipantsAnswer = {
  currentTimestamp: number;
  purgatory?: PurgatoryParticipant[];
  data: { participants: ServerParticipant[]; totalOnline: number; maxParticipants: number };
};

const requestPage = abortable('GET', '/api/v1/participants/:conference', {
  // The defaults stand in only for undefined: a call without `filter` and `type` asks for 'online'
  // and 'short'. `limit` and `offset` have none and go on as they are.
  query: ({ limit, offset, filter = 'online', type = 'short' }: ParticipantsQuery) => ({ limit, offset, filter, type }),
  read: ({ json, headers }: JsonAnswer<ParticipantsAnswer>): ParticipantsPage => {
    // The answer's own time goes into each record, so that this computer's clock plays no part in
    // them.
    const { currentTimestamp, purgatory, data } = json;
    return {
      participants: data.participants.map((participant) => toParticipantRecord(participant, currentTimestamp)),
      purgatoryParticipants: purgatory?.map(({ number, name }) => ({ number, name: readName(name) })),
      total: Number(headers.get('X-Total-Count') ?? 0),
      totalOnline: data.totalOnline,
      maxParticipants: data.maxParticipants,
      currentTimestamp,
    };
  },
});

type Exclusions = { isDisconnected: boolean; isAnonymousAndDisconnected: boolean };
type ParticipantsCall = Parameters<typeof requestPage>[0] & {
  /** Who is left out of the page and its total; takes the place of the default as a whole. */
  exclude?: Exclusions;
};

/**
 * The server cuts the pages before anybody is left out here. A page can therefore hold fewer
 * people than `limit` without being the last one.
 */
function requestParticipants({
  exclude = { isDisconnected: false, isAnonymousAndDisconnected: true },
  ...call
}: ParticipantsCall): AbortableRequest<ParticipantsPage> {
  return mapRequest(requestPage(call), (page) => {
    // Whoever is connected stays. With the default, a disconnected person is dropped only when
    // also anonymous; with `isDisconnected` set, all the disconnected go, whatever the other flag
    // says.
    const participants = page.participants.filter(
      ({ isDisconnected, isAnonymous }) =>
        !isDisconnected || !(exclude.isDisconnected || (exclude.isAnonymousAndDisconnected && isAnonymous)),
    );
    // Only this page is known, so only those dropped from it are subtracted: a total of 50 and a
    // page of 20 of whom 17 stay give 47. Another page of the same list may thus show another
    // total. Without the header the total starts at 0, and Math.max keeps it from going below
    // that.
    const left = page.total - (page.participants.length - participants.length);
    return { ...page, participants, total: Math.max(left, 0) };
  });
}

type OfMany = InConference & { participants: string[] };
type OfNumbers = InConference & { numbers: string[] };

const manyBody = ({ conference, participants }: OfMany) => ({ conference, participants });
/**
 * The server calls the list `participants` here too; only the callers' name for it differs.
 */
const numbersBody = ({ conference, numbers }: OfNumbers) => ({ conference, participants: numbers });

const sendCall = promised('POST', '/api/v1/call', { body: manyBody, timeout: RINGING_TIMEOUT });

/**
 * `participantsError` says of each number why it couldn't be called. There is no `cause`: people are shown the causes of
 * these errors, and the failed request, with its token, is nothing to show.
 */
export type CallParticipantsError = Error & { participantsError?: Record<string, string> };

/**
 * Success passes through untouched; a failure reaches the caller as a CallParticipantsError.
 */
const requestCallToParticipants = replaceRun(sendCall, (call: ServerCall & OfMany) =>
  sendCall(call).catch((error: unknown) => {
    // An abort goes on as it came, so that callers can still recognise it with hasAborted instead
    // of showing it as a failed call.
    if (hasAborted(error)) throw error;
    throw createCallError(error);
  }),
);

/**
 * Takes from the failed request only its texts. A message that is missing, empty or no string
 * gives way to the general one.
 */
function createCallError(error: unknown): CallParticipantsError {
  const { message, data } = readErrorJson(error) ?? {};
  const text = typeof message === 'string' && message ? message : 'Error call participants';
  const failure: CallParticipantsError = new Error(text);
  // The shape of the server's data is not known here, so `participants` is read as unknown and
  // used only when it is an object. Otherwise `participantsError` stays unset.
  const reasons = (data as { participants?: unknown } | null | undefined)?.participants;
  if (typeof reasons === 'object' && reasons !== null) {
    // Numbers and reasons may come with double quotes inside them: the key "101" in quotes becomes
    // plain 101. String() comes first because a reason need not be a string.
    const unquote = (value: unknown) => String(value).replaceAll('"', '');
    failure.participantsError = Object.fromEntries(
      Object.entries(reasons).map(([number, reason]) => [unquote(number), unquote(reason)]),
    );
  }
  return failure;
}

export type FastCall = { response: EResponseFastCall } & Readonly<Record<string, unknown>>;

/**
 * Everything is optional because a refusal and a result share this shape: a refusal is a text in
 * `message` or in `data.conference`, a result is in `data.call`.
 */
type FastCallAnswer = {
  status?: number;
  message?: string;
  data?: { conference?: string; call?: FastCall };
};

const requestFastCall = promised('POST', '/api/v1/fast_call', {
  // The server answers once somebody has taken the call, or nobody has.
  timeout: 90_000,
  body: ({ data }: { data: InConference & { number: string; type: string } }) => data,
  read: ({ json: { status, message, data }, url }: JsonAnswer<FastCallAnswer>): FastCall => {
    // A refusal outweighs a result that comes with it. With `||` an empty `message` still lets
    // `data.conference` speak.
    const refusal = message || data?.conference;
    if (refusal) throw createNotSupportedError({ error: new Error(refusal), url, status });
    // Neither a refusal nor a result: the error then carries just the address and the status.
    if (!data?.call) throw createNotSupportedError({ url, status });
    // This has to come before the next test, which would otherwise report `fail` as no answer.
    if (data.call.response === EResponseFastCall.fail) throw createNotExistParticipantError();
    // "busy", say, or whatever else a server may have to tell.
    if (data.call.response !== EResponseFastCall.ok) throw createNoAnswerError();
    return data.call;
  },
});

/**
 * These three are constants because each is used twice below: as the operation for many and,
 * through forOne, as the one for a single number.
 */
const requestDisconnectParticipants = promised('POST', '/api/v1/disconnect', { body: manyBody });
const requestDisableCameraMultiple = promised('POST', '/api/v1/disable_camera', { body: manyBody });
const requestEnableCameraMultiple = promised('POST', '/api/v1/enable_camera', { body: manyBody });

/** The operation for a single number. */
const forOne =
  (request: (call: ServerCall & OfMany) => Promise<void>) =>
  ({ number, ...call }: ServerCall & InConference & { number: string }) =>
    request({ ...call, participants: [number] });

type Move = {
  conference: string;
  /** Whom to move, and out of which conference. */
  movingParticipants: { from: string; participant: string }[];
  addAsParticipants: boolean;
  saveSettings?: boolean;
};

/**
 * The same shape serves for reading the channels and for setting them.
 */
type ParticipantChannels = { interpreterChannel?: string | number | null };

export const participantOperations = {
  requestParticipants: replaceRun(requestPage, requestParticipants),
  requestParticipant: abortable('GET', '/api/v1/participant/:conference/:participant', {
    // Unlike for a page, no server time is handed to the record here.
    read: ({ json }: JsonAnswer<{ data: { participant: ServerParticipant } }>) =>
      toParticipantRecord(json.data.participant),
  }),
  requestCallToParticipants,
  requestCall: forOne(requestCallToParticipants),
  requestFastCall,
  requestAddParticipantsToConference: promised('POST', '/api/v1/participants', {
    timeout: 30_000,
    // Bare numbers and objects may be mixed in one list; both go to the server as they are.
    body: ({
      conference,
      participants,
    }: InConference & { participants: (string | { number: string; call: boolean })[] }) => ({
      conference,
      participants,
    }),
  }),
  requestMoveParticipantsToConference: promised('POST', '/api/v1/move', {
    // The callers' `movingParticipants` is the server's `participants`, which for this path holds
    // pairs of `from` and `participant` instead of plain numbers. People from several conferences
    // can so be moved by one call.
    body: ({ conference, addAsParticipants, movingParticipants, saveSettings }: Move) => ({
      conference,
      addAsParticipants,
      participants: movingParticipants,
      saveSettings,
    }),
  }),
  requestMoveToWebcast: promised('PUT', '/api/v2/webcast/:conference/move/:account', { body: accountBody }),
  requestDisconnectParticipants,
  requestDisconnect: forOne(requestDisconnectParticipants),
  requestDisconnectSelf: generated('POST', '/api/v2/participants/self/disconnect'),
  requestRemoveParticipantFromConference: promised('DELETE', '/api/v1/participant/:conference/:participant'),
  requestDisableMics: promised('POST', '/api/v1/disable_mic', { body: numbersBody }),
  requestEnableMics: promised('POST', '/api/v1/enable_mic', { body: numbersBody }),
  requestDisableCameraMultiple,
  requestDisableCamera: forOne(requestDisableCameraMultiple),
  requestEnableCameraMultiple,
  requestEnableCamera: forOne(requestEnableCameraMultiple),
  requestHideOnMosaic: promised('POST', '/api/v1/participants/hide', { body: manyBody }),
  requestShowOnMosaic: promised('POST', '/api/v1/participants/show', { body: manyBody }),
  requestSetParticipantWatermark: generated('PATCH', '/api/v1/watermark/:conference/:participant', {
    body: ({ data }: { data: { watermark: string } }) => data,
    // The caller gets the answer whole, with its status, and not just its data.
    read: (answer: GeneratedResponse) => answer,
  }),
  /** Makes spectators of participants, or participants of spectators. */
  requestUpdateSpectatorList: promised('PATCH', '/api/v2/spectators/:conference', {
    // The flag holds for the whole list, so turning some people into spectators and others back
    // takes two calls. The server knows the list as `channels`.
    body: ({ spectatorsList, makeSpectators }: { spectatorsList: string[]; makeSpectators: boolean }) => ({
      makeSpectators,
      channels: spectatorsList,
    }),
  }),
  requestAudioChannelsParticipant: promised(
    'GET',
    '/api/v2/conference/:conference/participant/:participant/audioChannels',
    { read: ({ json }: JsonAnswer<ParticipantChannels>) => json },
  ),
  requestSetAudioChannelsParticipant: promised(
    'PATCH',
    '/api/v2/conference/:conference/participant/:participant/audioChannels',
    { body: ({ channelsForSet }: { channelsForSet: ParticipantChannels }) => channelsForSet },
  ),
  /** Lets someone in from the waiting room. */
  requestConnectToConference: promised('POST', '/api/v2/conferences/:conference/connections/:account'),
  requestDisconnectFromPurgatory: promised('DELETE', '/api/v2/conferences/:conference/connections/:account'),
};

/**
 * Has to be a function declaration: participantOperations above uses it while the module loads,
 * when a const standing down here would not be initialised yet.
 */
function accountBody({ conference, account }: InConference & { account: string }) {
  return { conference, account };
}
