/*
 * Finds out the statuses of contacts and tells the server the user's own. A check tries the path
 * that knows all statuses, then the older one, and in the end makes do with an empty map. Each
 * stage gives the same pair of a map and a time, from which one list is built in the order of the
 * numbers asked for.
 */
import type { AbortableRequest } from '@pelora/async';
import { hasAborted, type JsonAnswer } from '@pelora/fetch-json';

import { abortable, replaceRun, type ServerCall } from '../transport/operation';
import { mapRequest, withDefault, withFallback } from '../transport/requests';

/**
 * The numbers go over the wire and the names go to callers. Both directions use the enum's reverse
 * mapping: EStatuses[2] is 'dnd' and EStatuses['dnd'] is 2.
 */
export enum EStatuses {
  offline = 0,
  inCall = 1,
  dnd = 2,
  registered = 3,
}

export type ContactStatus = keyof typeof EStatuses;
/** `timeToLeave` is how long the answer holds, in ms. */
export type ContactPresence = { list: { number: string; status: ContactStatus }[]; timeToLeave: number };

/**
 * Also holds when both checks have failed, so that an "everybody is offline" is valid for 20
 * seconds.
 */
const FALLBACK_TIME_TO_LEAVE = 20_000;

type Numbers = { numbers: readonly string[] };

const checkStatuses = abortable('POST', '/api/v2/status/check', {
  body: ({ numbers }: Numbers) => ({ list: numbers }),
  // A number that the enum lacks becomes undefined in the map, and later 'offline'. `ttl` is in
  // seconds: 30 gives 30000.
  read: ({ json }: JsonAnswer<{ list: { number: string; status: EStatuses }[]; ttl: number }>) => ({
    statuses: new Map(json.list.map(({ number, status }) => [number, EStatuses[status] as ContactStatus])),
    timeToLeave: json.ttl * 1000,
  }),
});

/** What older servers know: who is registered. */
const checkRegistered = abortable('POST', '/api/v1/accounts_status', {
  body: ({ numbers }: Numbers) => ({ numbers }),
  read: ({ json }: JsonAnswer<{ data: { numbers: string[] } }>) => ({
    statuses: new Map(json.data.numbers.map((number) => [number, 'registered' as const])),
    timeToLeave: FALLBACK_TIME_TO_LEAVE,
  }),
});

/** Rejects only when it is aborted: where nobody can tell, everybody is offline. */
const getStatusesContacts = (call: ServerCall & Numbers): AbortableRequest<ContactPresence> =>
  mapRequest(
    withFallback(checkStatuses(call), (error) => {
      // Without this an abort would set off the older request.
      if (hasAborted(error)) throw error;
      return withDefault(checkRegistered(call), { statuses: new Map(), timeToLeave: FALLBACK_TIME_TO_LEAVE });
    }),
    ({ statuses, timeToLeave }) => ({
      list: call.numbers.map((number) => ({ number, status: statuses.get(number) ?? 'offline' })),
      timeToLeave,
    }),
  );

const changeStatus = abortable('POST', '/api/v2/status', {
  body: ({ status }: { status: ContactStatus }) => ({ status: EStatuses[status] }),
  // May be undefined, as the server can leave `ttl` out.
  read: ({ json }: JsonAnswer<{ data: { ttl?: number } }>) => ({ timeToLeave: json.data.ttl }),
});

export const presenceOperations = {
  getStatusesContacts: replaceRun(checkStatuses, getStatusesContacts),
  /** Tells the server how the user is. The answer's `timeToLeave` is in seconds. */
  requestChangeContactStatus: replaceRun(changeStatus, (call: Parameters<typeof changeStatus>[0]) => {
    const { promise, abort } = changeStatus(call);
    return { response: promise, abort };
  }),
};
