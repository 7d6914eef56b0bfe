import { createDebugLogger } from '@pelora/features';
import { isValidObject } from '@pelora/utils';
import { readErrorJson, readErrorText } from '@pelora/vcs-api';

import { describeRefusal, type Notificator, tellOnce } from '../../shared';

export type GroupCallNotificator = Pick<Notificator, 'groupCall'>;

const WRONG_FORMAT = 'must contain only letters (a-z), digits (0-9)';

const logFailure = createDebugLogger('Conference:notification').resolveDebugByMessage(
  'failed to show conference notification',
);

/** A failure passes through all of these on its way up. Only the first, which knows most, is shown. */
function showConferenceNotification(failure: unknown, show: () => unknown): void {
  Promise.resolve(tellOnce(failure, show)).catch(logFailure);
}

/** The server has refused to make the conference. */
export function showCreateConferenceError({ groupCall }: GroupCallNotificator, error: unknown): void {
  const message = describeRefusal(error) ?? '';
  const description = typeof message === 'string' ? readErrorText(error, 'description') : undefined;
  const cause = description === undefined || description === message ? '' : description;
  showConferenceNotification(error, () => groupCall.errors.groupCallError.show({ cause, message }));
}

/** For a group call as a whole. Only a refusal that comes with the server's message is shown. */
export const showGroupCallError =
  ({
    hasUnconfirmedError,
    notificator,
  }: {
    hasUnconfirmedError: (error: unknown) => boolean;
    notificator: GroupCallNotificator;
  }) =>
  (error: unknown): void => {
    if (!error || hasUnconfirmedError(error)) return;
    const reason = readErrorJson(error)?.message;
    if (typeof reason !== 'string' || !reason) return;
    const message = describeRefusal(error);
    const ownCause = isValidObject(error) && typeof error.cause === 'string' ? error.cause : undefined;
    const cause = ownCause ?? readErrorText(error, 'cause') ?? '';
    showConferenceNotification(error, () => notificator.groupCall.errors.groupCallError.show({ cause, message }));
  };

/** For the people of a group call who could not be called. */
export const showGroupCallParticipantsError =
  ({ groupCall: { errors } }: GroupCallNotificator) =>
  (error: unknown): void => {
    const complaints = isValidObject(error) && isValidObject(error.participantsError) ? error.participantsError : {};
    const numbers = Object.keys(complaints);
    const message = describeRefusal(error);
    if (Object.values(complaints).some((complaint) => String(complaint).includes(WRONG_FORMAT))) {
      showConferenceNotification(error, () => errors.wrongParticipantFormat.show({ message: numbers.join(', ') }));
    } else if (message || numbers.length > 0) {
      const cause = readErrorText(error, 'cause') ?? '';
      showConferenceNotification(error, () => errors.groupCallError.show({ cause, message: message ?? '' }));
    } else {
      showConferenceNotification(error, () => errors.unknownCallError.show());
    }
  };
