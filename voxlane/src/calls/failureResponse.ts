import { IncomingResponse } from '@pelora/telvon';
import { getErrorMessage } from '@pelora/utils';

/** Stands in for the SIP message of a failure that this client found itself. */
export function createFailureResponse(error?: unknown): IncomingResponse {
  const response = new IncomingResponse();
  if (error !== undefined) response.body = getErrorMessage(error);
  return response;
}
