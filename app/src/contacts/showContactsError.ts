import { isValidObject } from '@pelora/utils';

import type { Notificator } from '../shared';

/** The texts of a failure, which may be an `Error` or the record of a request. */
export function describeFailure(error: unknown): { cause?: string; message?: string } {
  const { cause, message } = isValidObject(error) ? error : { cause: undefined, message: error };
  return {
    cause: typeof cause === 'string' ? cause : undefined,
    message: typeof message === 'string' ? message : undefined,
  };
}

export function showContactsError({ contacts: { errors } }: Pick<Notificator, 'contacts'>, error: unknown): void {
  void errors.contactsError.hide();
  void errors.contactsError.show(describeFailure(error));
}
