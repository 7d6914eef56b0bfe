import { hasNotSupportedError, type RequestErrorId } from '@pelora/fetch-json';
import { type MessageDescriptor, messagesDescriptors as texts } from '@pelora/translations';
import { readErrorJson, readErrorText } from '@pelora/vcs-api';

export type FailureText = string | MessageDescriptor;

const REQUEST_FAILURES: Record<RequestErrorId, MessageDescriptor> = {
  ID_400_ERROR: texts.requestRefused,
  ID_401_ERROR: texts.requestUnauthorized,
  ID_403_ERROR: texts.requestForbidden,
  ID_404_ERROR: texts.requestNotFound,
  ID_406_ERROR: texts.requestRefused,
  ID_408_ERROR: texts.requestTimedOut,
  ID_422_ERROR: texts.requestRefused,
  ID_499_ERROR: texts.requestNotSent,
  ID_500_ERROR: texts.requestFailed,
  ID_503_ERROR: texts.serverUnavailable,
  ID_507_ERROR: texts.serverStorageFull,
  ID_NETWORK_ERROR: texts.requestNotSent,
  ID_ABORT_ERROR: texts.requestNotSent,
  ID_NOT_SUPPORTED_ERROR: texts.requestFailed,
};

/** What a server says of its own trouble when nobody has written a reason. */
const INNER_REASON = /^(SQLSTATE\b|(Internal Server Error|Bad Gateway|Service Unavailable|Gateway Time-?out)\.?$)/i;

/** Why a request has failed, in the reader's language; of any other failure its own words. */
export function describeFailure(error: unknown): FailureText | undefined {
  if (hasNotSupportedError(error)) return REQUEST_FAILURES[error.id];
  return typeof error === 'string' ? error : readErrorText(error, 'message');
}

/** The same, but for a reason that the server gives. */
export function describeRefusal(error: unknown): FailureText | undefined {
  const { message, description } = readErrorJson(error) ?? {};
  const reason = [message, description].find((text): text is string => typeof text === 'string' && text !== '');
  return reason === undefined || INNER_REASON.test(reason) ? describeFailure(error) : reason;
}
