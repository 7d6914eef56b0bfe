import { isValidObject } from '@pelora/utils';
import { readErrorText } from '@pelora/vcs-api';

import { describeRefusal, type Notificator } from '../../shared';

const AUTHENTICATION_MESSAGES = new Set([
  'Access denied',
  'Request is not authenticated',
  'You are not authenticated. Authentication must be provided to check for `AUTHENTICATED` permission',
]);

export type ParticipantsNotificator = Pick<Notificator, 'participants'>;

/** The server's reason, else the failure's own word. Never the failure as a whole: a failed request holds its token. */
export const readErrorMessage = (error: unknown): string =>
  typeof error === 'string' ? error : (readErrorText(error, 'message') ?? '');

export const isAuthenticationError = (error: unknown): boolean => AUTHENTICATION_MESSAGES.has(readErrorMessage(error));

/** Tells of a polling that failed. */
export function resolveErrorHandle({ participants: { errors } }: ParticipantsNotificator) {
  const hide = () => void errors.hideAll();
  return {
    hide,
    show(error: unknown): void {
      const message = describeRefusal(error);
      const cause = isValidObject(error) ? error.cause : undefined;
      if (!message || cause === undefined) return;
      hide();
      void errors.moderationError.show({ cause: typeof cause === 'string' ? cause : undefined, message });
    },
  };
}
