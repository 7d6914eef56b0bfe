import { HttpStatus } from './httpStatus';
import { createErrorByStatus, type RequestError } from './requestError';

export function hasNotSupportedStatusResponse(response: Response): boolean {
  return response.status >= HttpStatus.BAD_REQUEST_400;
}

/** The error record of an answer with status 400 or more. Rejects with the response itself when it is none. */
export async function whenNotSupportedError({
  response,
  url,
  options,
}: {
  response: Response;
  url: string;
  options: RequestInit;
}): Promise<RequestError> {
  if (!hasNotSupportedStatusResponse(response)) throw response;
  const { status, statusText } = response;
  const headers = Object.fromEntries(response.headers);
  const isJson = headers['content-type']?.includes('json');
  const json: unknown = isJson ? await response.json().catch(() => undefined) : undefined;
  return createErrorByStatus(status, { response: { status, statusText, headers }, json, status, url, options });
}
