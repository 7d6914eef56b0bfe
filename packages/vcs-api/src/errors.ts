import {
  has401Error,
  has403Error,
  has404Error,
  hasNotSupportedError,
  isInvalidCredentialsFailure,
  type RequestError,
} from '@pelora/fetch-json';

/** What people are told of a failure. */
export type ErrorValues = { cause: string; message: string; code: number; link?: string };

export const FAILED_TO_FETCH = 'FAILED_TO_FETCH';
export const ID_FORBIDDEN_ERROR = 'ID_FORBIDDEN_ERROR';
const ID_FAIL_AUTH_ERROR = 'ID_FAIL_AUTH_ERROR';
const ID_NO_ANSWER_ERROR = 'ID_NO_ANSWER_ERROR';
const ID_NOT_EXIST_PARTICIPANT_ERROR = 'ID_NOT_EXIST_PARTICIPANT_ERROR';

/** The server answered a login, and refused it. */
export const createError = (message: string) => ({ id: ID_FAIL_AUTH_ERROR, message });

export const createForbiddenError = (error: RequestError, link: string) => ({
  ...error,
  values: { cause: 'Forbidden', message: 'Check connection data', code: 403, link } satisfies ErrorValues,
  id: ID_FORBIDDEN_ERROR,
});

export const createNoAnswerError = () => ({
  id: ID_NO_ANSWER_ERROR,
  values: { cause: 'No answer', message: 'No answer from participant', code: 200 } satisfies ErrorValues,
});

export const createNotExistParticipantError = () => ({
  id: ID_NOT_EXIST_PARTICIPANT_ERROR,
  values: { cause: 'Fail', message: 'No answer from participant', code: 200 } satisfies ErrorValues,
});

/** Another try with the same login is of no use. */
export const hasFailAuthError = (error: unknown) =>
  hasId(error, ID_FAIL_AUTH_ERROR) || isInvalidCredentialsFailure(error);

export const hasUnauthorizedError = has401Error;
export const hasForbiddenError = (error: unknown) => has403Error(error) || hasId(error, ID_FORBIDDEN_ERROR);
export const hasNotFoundError = has404Error;
export const hasPageNotFoundError = has404Error;
export const hasParticipantNotExistError = has404Error;
export const hasNoAnswerError = (error: unknown) => hasId(error, ID_NO_ANSWER_ERROR);
export const hasNotExistParticipantError = (error: unknown) => hasId(error, ID_NOT_EXIST_PARTICIPANT_ERROR);

/** The conference must take the user in before a request to speak. */
export const hasNotAvailableRequestWordError = (error: unknown) =>
  readErrorJson(error)?.code === 'webcast.accountMustBeAddedToConference';

export const hasInvalidPinError = ({ error, pin }: { error: unknown; pin: string | number }) =>
  readErrorJson(error)?.message === `Pin code ${pin} is already used by another conference`;

/** The members of the JSON that a refusal came with. */
export function readErrorJson(error: unknown): Readonly<Record<string, unknown>> | undefined {
  if (!hasNotSupportedError(error) || typeof error.json !== 'object' || error.json === null) return undefined;
  return error.json as Record<string, unknown>;
}

/** A text of the server's answer, or else of the error itself: a failed request has only a stock word as its message. */
export function readErrorText(error: unknown, name: 'message' | 'description' | 'cause'): string | undefined {
  const own: unknown = typeof error === 'object' && error !== null ? Reflect.get(error, name) : undefined;
  return [readErrorJson(error)?.[name], own].find((text): text is string => typeof text === 'string' && text !== '');
}

function hasId(error: unknown, id: string): boolean {
  return typeof error === 'object' && error !== null && 'id' in error && error.id === id;
}
