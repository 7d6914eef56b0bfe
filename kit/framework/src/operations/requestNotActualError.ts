export const REQUEST_NOT_ACTUAL = 'Request is not actual';

/** What a request rejects with when a newer one took its place. */
export function createRequestNotActualError(): Error {
  return new Error(REQUEST_NOT_ACTUAL);
}

export function isRequestNotActualError(error: unknown): error is Error {
  return error instanceof Error && error.message === REQUEST_NOT_ACTUAL;
}
