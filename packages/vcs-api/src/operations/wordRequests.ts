/*
 * Asks for the right to speak, withdraws the request, and accepts or rejects those of others. Each
 * of these actions has a newer path and an older one, joined by orWebcast, which turns to the
 * older only after a 404. The answers for many people run the single ones side by side and report
 * who was reached.
 */
import type { AbortableRequest } from '@pelora/async';
import { has404Error, type JsonAnswer } from '@pelora/fetch-json';

import { abortable, replaceRun, type ServerCall } from '../transport/operation';
import { withFallback } from '../transport/requests';

/** The right to speak, for which spectators and muted participants ask. Older servers know only the webcast's paths. */

const ONE_TURN = 120;

const ask = abortable('POST', '/api/v2/conferences/:conference/participations', {
  // The server counts in seconds: 30 becomes 30000 ms, and without `timeLeft` a whole turn of
  // 120000 ms is assumed.
  read: ({ json }: JsonAnswer<{ timeLeft?: number }>) => ({ timeLeft: (json.timeLeft ?? ONE_TURN) * 1000 }),
});
const askWebcast = abortable('POST', '/api/v2/webcast/:conference/participation', {
  // Nothing is read from the older answer, so a whole turn is assumed.
  read: () => ({ timeLeft: ONE_TURN * 1000 }),
});
const cancel = abortable('DELETE', '/api/v2/conferences/:conference/participations');
const cancelWebcast = abortable('DELETE', '/api/v2/webcast/:conference/participation');

/**
 * Accepting and rejecting share this path and differ only in the method; the older accept has a
 * path of its own and repeats both names in its body.
 */
const accept = abortable('PUT', '/api/v2/conferences/:conference/participations/:account');
const acceptWebcast = abortable('POST', '/api/v2/webcast/:conference/participation/:account/accept', {
  body: ({ conference, account }: { conference: string; account: string }) => ({ conference, account }),
});
const reject = abortable('DELETE', '/api/v2/conferences/:conference/participations/:account');
const rejectWebcast = abortable('DELETE', '/api/v2/webcast/:conference/participation/:account');

const orWebcast =
  <Call, Result>(newer: (call: Call) => AbortableRequest<Result>, older: (call: Call) => AbortableRequest<Result>) =>
  (call: Call): AbortableRequest<Result> =>
    withFallback(newer(call), (error) => {
      // A 404 is taken to mean that the server lacks the newer path. After any other error the
      // older one isn't tried, so the caller learns of the real failure.
      if (!has404Error(error)) throw error;
      return older(call);
    });

type OfAccount = ServerCall & { conference: string; account: string };
/**
 * Each of the `numbers` becomes the `account` of a request of its own.
 */
type OfAccounts = ServerCall & { conference: string; numbers: readonly string[] };

/**
 * Gives only the promise, which is what forMany needs, so callers get no way to abort it.
 */
const requestAcceptWordRequest = (call: OfAccount) => orWebcast(accept, acceptWebcast)(call).promise;
const requestRejectWordRequest = (call: OfAccount) => orWebcast(reject, rejectWebcast)(call).promise;

/** All at once; gives the numbers for which it succeeded, in their order. Never rejects. */
const forMany =
  (request: (call: OfAccount) => Promise<void>) =>
  async ({ numbers, ...call }: OfAccounts): Promise<string[]> => {
    // The outcomes keep the order of the numbers, which lets the index join them: if 102 fails
    // among 101, 102 and 103, the result is 101 and 103.
    const outcomes = await Promise.allSettled(numbers.map((account) => request({ ...call, account })));
    return numbers.filter((_, index) => outcomes[index]?.status === 'fulfilled');
  };

/** The user's own request to speak. */
export const wordOperations = {
  requestWord: replaceRun(ask, orWebcast(ask, askWebcast)),
  requestCancelWord: orWebcast(cancel, cancelWebcast),
  requestStatusWordRequest: abortable('GET', '/api/v2/conferences/:conference/participations', {
    // No `timeLeft` means 0 here, and not a whole turn as when asking.
    read: ({ json }: JsonAnswer<{ timeLeft?: number; active: boolean; status: boolean }>) => ({
      requestWordTimeLeft: (json.timeLeft ?? 0) * 1000,
      isConfirmedRequestedWord: json.active,
      isRequestedWord: json.status,
    }),
  }),
};

/** A moderator's answers to those of others. */
export const wordAnswerOperations = {
  requestAcceptWordRequest: replaceRun(accept, requestAcceptWordRequest),
  requestAcceptWordRequestMultiple: forMany(requestAcceptWordRequest),
  requestRejectWordRequest,
  requestRejectWordRequestMultiple: forMany(requestRejectWordRequest),
};

/** Builders whose names follow no rule. */
export const getParametersRequestWordDeprecated = askWebcast.parameters;
export const getParametersRequestAcceptWordRequestDeprecated = acceptWebcast.parameters;
/**
 * The only one of these four that belongs to a newer path.
 */
export const getRequestParametersRejectWordRequest = reject.parameters;
export const getParametersRequestRejectWordRequestDeprecated = rejectWebcast.parameters;
