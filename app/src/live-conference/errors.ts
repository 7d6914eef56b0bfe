/*
 * Recognises failures by the exact text of their message, with status 403 as a second sign of
 * denial; any other wording counts as neither.
 */
import { has403Error } from '@pelora/fetch-json';
import { readErrorText } from '@pelora/vcs-api';

export const isAccessDeniedError = (error: unknown) =>
  readErrorText(error, 'message') === 'Access denied' || has403Error(error);

const isConferenceMissingError = (error: unknown) =>
  readErrorText(error, 'message') === 'This conference does not exist';

export const isConferenceGoneOrDeniedError = (error: unknown) =>
  isAccessDeniedError(error) || isConferenceMissingError(error);
