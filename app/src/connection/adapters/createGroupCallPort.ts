/*
 * Gives the group call logic its server requests and its error notices. Answers are reduced to
 * what the caller needs, the list of participants or nothing at all, while the requests stay
 * abortable.
 */
import type { AbortableRequest } from '@pelora/async';
import type { Notificator } from '@pelora/notifications';
import type { ServerApiBinding } from '@pelora/sdk';
import { noop } from '@pelora/utils';
import type { ServerApi } from '@pelora/vcs-api';

import { catchNotificationCommandFailure as fire } from '../../shared';
import { readFields, textOrEmpty } from '../failures';
import type { GroupCallPort } from '../ports';

/** The server doesn't know the request. The server API's own test of that name holds for every refusal. */
const NOT_SUPPORTED_STATUSES: readonly unknown[] = [404, 405, 501];

export type GroupCallInputs = {
  serverApi: ServerApiBinding<ServerApi>;
  /**
   * If this is left out, the port's `onCancelModerationSubscription` is `undefined` and not an
   * empty function.
   */
  signalizatorCancelSubscriptionChangeModeratorPermissions?: { offerRequest(): void };
};

export function createGroupCallPort(
  { groupCall, conferences }: Notificator,
  { serverApi, signalizatorCancelSubscriptionChangeModeratorPermissions: cancelSignal }: GroupCallInputs,
): GroupCallPort {
  return {
    requestParticipants: ({ conference }) =>
      mapAnswer(serverApi.participantsAPI.requestParticipants({ conference }), (page) => page.participants),
    // Without a `serverUrl` the request goes to the API's usual server. `noop` drops the answer,
    // so success carries no value.
    requestStopConference: ({ conference, serverUrl }) =>
      mapAnswer((serverUrl ? serverApi.atServerUrl(serverUrl) : serverApi).requestStopConference({ conference }), noop),
    // The comparison is strict, so an error whose status isn't one of these numbers counts as an
    // ordinary failure.
    hasNotSupportedError: (error) => NOT_SUPPORTED_STATUSES.includes(readFields(error).status),
    onGroupCallError: ({ cause, message }) =>
      fire(groupCall.errors.groupCallError.show({ cause: textOrEmpty(cause), message })),
    onMeetingCancelStart: () => fire(conferences.errors.failedToCancelMeeting.hide()),
    onMeetingCancelError: (failure) => fire(conferences.errors.failedToCancelMeeting.show(failure)),
    onCancelModerationSubscription: cancelSignal && (() => cancelSignal.offerRequest()),
  };
}

/**
 * A rejection skips `read` and reaches the caller unchanged. Aborting goes to the original
 * request, since the promise made by `then` has no abort of its own.
 */
function mapAnswer<Answer, Result>(request: AbortableRequest<Answer>, read: (answer: Answer) => Result) {
  return { promise: request.promise.then(read), abort: () => request.abort() };
}
