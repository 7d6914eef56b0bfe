/*
 * Builds the conference requests that the two exported operation objects offer, and brings the
 * answers into the shape the rest of the client works with. A request is set up once by its
 * method, path, body and `read` function, and is then offered as it is or wrapped by a function
 * that changes the call, the result or the failure. On the way in, missing names become text, null
 * dates become undefined and the times in the conference list become milliseconds. Changes to a
 * conference, including those to its moderators, go through one shared PATCH request.
 */
import type { AbortableRequest } from '@pelora/async';
import type { JsonAnswer } from '@pelora/fetch-json';
import { maskLogSecrets } from '@pelora/features';

import { debug } from '../debug';
import { readErrorJson } from '../errors';
import { type GeneratedResponse, requireSuccessData } from '../transport/customInstance';
import { abortable, generated, promised, replaceRun, RINGING_TIMEOUT, type ServerCall } from '../transport/operation';
import { mapRequest } from '../transport/requests';
import type {
  ConferenceChanges,
  ConferenceCreateInfo,
  ConferenceFeatures,
  ConferenceListEntry,
  ConferenceRecord,
  ConferenceSchedule,
  ConferencesByRole,
  ConnectionCandidate,
  NewConference,
  TemporaryConference,
} from './conferenceTypes';

type ConferenceAnswer = JsonAnswer<{ data: { conference: ConferenceRecord } }>;

/** In ms. The server answers once everybody in the conference is taken in, and who gives up earlier does it twice. */
const TIMEOUT_OF_MANY = 30_000;

/**
 * Also carries the changes of moderation rights below, which send nothing but `moderators`. A
 * `stopTime` set to undefined disappears when the body is turned into JSON, so `{ stopTime: 5 }`
 * without `shutdown` goes out as an empty change.
 */
const requestEditConference = abortable('PATCH', '/api/v1/conference/:conference', {
  timeout: TIMEOUT_OF_MANY,
  // An end that doesn't end the conference isn't sent.
  body: ({ data }: { data: ConferenceChanges }) => (data.shutdown === true ? data : { ...data, stopTime: undefined }),
});

const requestTemporaryConference = promised('POST', '/api/v1/temporary_conference', {
  // The default stands before the spread, so `active: false` in the data wins. Scheduling relies
  // on this.
  body: ({ data }: { data: TemporaryConference }) => ({ active: true, ...data }),
  timeout: RINGING_TIMEOUT,
  // The result is `{ conference }`, not the bare record, and it doesn't pass through
  // `readConference`.
  read: ({ json }: JsonAnswer<{ data: { conference: ConferenceRecord } }>) => json.data,
});
type TemporaryConferenceCall = Parameters<typeof requestTemporaryConference>[0];

/** The server tells by the failure's data why it can't be: {description, message}. */
const createTemporaryConference = (call: TemporaryConferenceCall) =>
  requestTemporaryConference(call).catch((error: unknown) => {
    // Callers may catch a plain object here instead of an `Error`. When the answer has no `data`,
    // the original error goes on unchanged.
    throw readErrorJson(error)?.data ?? error;
  });

const requestFeatures = generated('GET', '/api/v2/conferences/:conference/features', {
  // `allowRemoteControl` has to follow the spread, or a null from the server would overwrite the
  // default. A server that doesn't mention it counts as allowing it.
  read: (answer: GeneratedResponse<ConferenceFeatures>) => ({
    ...requireSuccessData(answer),
    allowRemoteControl: answer.data.allowRemoteControl ?? true,
  }),
});

/**
 * Here `allowRemoteControl` is false, unlike the default for an answer that leaves it out: without
 * an answer nothing is allowed. Each failed call gets this same object, so nobody may change it.
 */
const NO_FEATURES: ConferenceFeatures = {
  hasChat: false,
  allowRequestWord: false,
  allowSpectators: false,
  videoWatermark: false,
  allowWhiteboard: false,
  allowReactions: false,
  allowRemoteControl: false,
  surfoEnabled: false,
};

type CandidateQuery = {
  search?: string;
  /** The conference that moderators are sought for. */
  conferenceModerators?: string;
  intersect?: string[];
  /**
   * As sent, this is one more than the page holds. For a page of 20 the server is asked for 21: if
   * 21 come, 20 are handed on and `isNextPageAvailable` is true; if 20 or fewer come, it is false.
   */
  limit?: number;
  offset?: number;
};

const requestCandidates = generated('GET', '/api/v2/participation/availableConnections', {
  hasReferrer: true,
  query: ({ search, conferenceModerators, intersect, offset, limit }: CandidateQuery) => ({
    search,
    conferenceModerators,
    intersect,
    offset,
    limit,
  }),
  repeated: ['intersect'],
  read: (answer: GeneratedResponse<ConnectionCandidate[]>) => requireSuccessData(answer).map(withName),
});

export const conferenceOperations = {
  requestConference: abortable('GET', '/api/v1/conference/:conference', { read: readConference }),
  requestAddConference: abortable('POST', '/api/v1/conferences', {
    timeout: TIMEOUT_OF_MANY,
    body: ({ data }: { data: NewConference }) => data,
    read: readConference,
  }),
  requestEditConference,
  requestRemoveConference: abortable('DELETE', '/api/v1/conference/:conference'),
  requestTemporaryConference: replaceRun(requestTemporaryConference, createTemporaryConference),
  // `active: false` comes after the spread, so a scheduled conference doesn't start at once even
  // if the caller's data says so.
  requestScheduleTemporaryConference: ({ data, ...call }: TemporaryConferenceCall) =>
    createTemporaryConference({ ...call, data: { ...data, active: false } }),
  /** Where the user takes part, with all times in ms. */
  requestConferences: promised('GET', '/api/v2/participation/conferences', {
    read: ({ json }: JsonAnswer<ConferencesByRole>): ConferencesByRole => ({
      moderator: json.moderator.map(toMilliseconds),
      participant: json.participant.map(toMilliseconds),
    }),
  }),
  requestConferenceCreateInfo: abortable('GET', '/api/v2/conferences/createInfo', {
    read: ({ json }: JsonAnswer<ConferenceCreateInfo>) => ({ ...json, moderators: json.moderators.map(withName) }),
  }),
  /** A PIN that no conference has. */
  requestConferencePin: abortable('GET', '/api/v2/conferences/pin', {
    // The server may send a number or a text, and callers get a text either way: 1234 becomes
    // "1234".
    read: ({ json }: JsonAnswer<{ pin: string | number }>) => String(json.pin),
  }),
  /** For whoever must tell a lost request from a conference without features. */
  requestConferenceFeaturesOrFail: requestFeatures,
  /** A conference whose features can't be read has none. */
  requestConferenceFeatures: replaceRun(
    requestFeatures,
    async (call: Parameters<typeof requestFeatures>[0]): Promise<ConferenceFeatures> => {
      try {
        // The `await` is needed: without it a rejection would leave the function past the `catch`,
        // and the caller would get the failure instead of `NO_FEATURES`.
        return await requestFeatures(call).promise;
      } catch (error) {
        const from = `${call.serverUrl} ${call.conference}`;
        debug(maskLogSecrets(`requestConferenceFeatures for ${from} (error): ${JSON.stringify(error)}`));
        return NO_FEATURES;
      }
    },
  ),
  /** Who could become a moderator, page by page. One more than asked tells whether there is another page. */
  requestAvailableConnections: replaceRun(
    requestCandidates,
    ({
      limit = 20,
      offset = 0,
      ...call
    }: ServerCall & CandidateQuery): AbortableRequest<{ data: ConnectionCandidate[]; isNextPageAvailable: boolean }> =>
      mapRequest(requestCandidates({ ...call, offset, limit: limit + 1 }), (list) => ({
        data: list.slice(0, limit),
        isNextPageAvailable: list.length > limit,
      })),
  ),
};

type ModeratorCall = ServerCall & { conference: string; participant: string; moderators: readonly string[] };

/**
 * Both operations send the complete new list, worked out from the `moderators` the caller passes,
 * so that list has to be current. Neither asks the server for it first.
 */
export const moderationRightsOperations = {
  // Doesn't look whether the participant is in the list already: "2" added to ["1", "2"] gives
  // ["1", "2", "2"].
  requestEnableModerationRights: ({ participant, moderators, ...call }: ModeratorCall) =>
    requestEditConference({ ...call, data: { moderators: [...moderators, participant] } }).promise,
  // Takes out every entry equal to the participant; a number that isn't in the list leaves it as
  // it was.
  requestDisableModerationRights: ({ participant, moderators, ...call }: ModeratorCall) =>
    requestEditConference({ ...call, data: { moderators: moderators.filter((number) => number !== participant) } })
      .promise,
};

/** Not every server gives every conference and everybody a name, and the screens need a text. */
const withName = <Named extends { description: string }>(named: Named): Named => ({
  ...named,
  description: named.description ?? '',
});

/**
 * Has to stay a function declaration: `conferenceOperations` above takes it as a value while the
 * module loads, when a `const` down here would not be set yet. `withName` can be a `const` because
 * it is only reached once an answer is read.
 */
function readConference({ json }: ConferenceAnswer): ConferenceRecord {
  const conference = withName(json.data.conference);
  const { settings } = conference;
  // A record without settings is passed on with only its name filled in.
  if (!settings) return conference;
  const { invitedEmails, schedule } = settings;
  return {
    ...conference,
    settings: { ...settings, invitedEmails: invitedEmails ?? [], schedule: readSchedule(schedule) },
  };
}

/**
 * Turns null into undefined for the schedule and for both its dates, since the types know only a
 * missing value.
 */
function readSchedule(schedule: ConferenceSchedule | null | undefined): ConferenceSchedule | undefined {
  if (!schedule) return undefined;
  return { ...schedule, startDate: schedule.startDate ?? undefined, endDate: schedule.endDate ?? undefined };
}

/**
 * Null and 0 pass through the `&&` unchanged, so a conference without a start keeps `startTime:
 * null` and doesn't get 0. A `date` of 7 becomes 7000, while `duration` stays as the server sent
 * it.
 */
function toMilliseconds(entry: ConferenceListEntry): ConferenceListEntry {
  const { startTime, stopTime, schedules } = entry;
  return {
    ...withName(entry),
    startTime: startTime && startTime * 1000,
    stopTime: stopTime && stopTime * 1000,
    schedules: schedules && schedules.map((schedule) => ({ ...schedule, date: schedule.date * 1000 })),
  };
}
