import { createDebugLogger } from '@pelora/features';
import { hasNotSupportedError } from '@pelora/fetch-json';
import { messagesDescriptors } from '@pelora/translations';
import { isValidObject } from '@pelora/utils';

import { describeFailure, type Notificator } from '../shared';
import { UnsavedContactsError } from './sync/engine';

const debug = createDebugLogger('contacts');

/** What the log may hold of a failure, which may be an `Error` or the record of a request. */
export function toFailureRecord(error: unknown): { cause?: string; message?: string } {
  const { cause, message } = isValidObject(error) ? error : { cause: undefined, message: error };
  return {
    cause: typeof cause === 'string' ? cause : undefined,
    message: typeof message === 'string' ? message : undefined,
  };
}

export function showContactsError({ contacts: { errors } }: Pick<Notificator, 'contacts'>, error: unknown): void {
  debug('error', toFailureRecord(error));
  void errors.contactsError.hide();
  void errors.contactsError.show(toNotice(error));
}

function toNotice(error: unknown) {
  if (error instanceof UnsavedContactsError)
    return { unsaved: error.account === undefined ? 'local' : 'account', account: error.account } as const;
  // Whatever else fails does so inside the client, in words that only help its developers.
  return { message: hasNotSupportedError(error) ? describeFailure(error) : messagesDescriptors.syncError };
}
