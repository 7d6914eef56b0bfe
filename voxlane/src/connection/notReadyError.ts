const NOT_READY_MESSAGE = 'Not ready for connection';

export function createNotReadyForConnectionError(): Error {
  return new Error(NOT_READY_MESSAGE);
}

/** The caller's own check refused the connect. It is nothing to report, and trying again would change nothing. */
export function isNotReadyForConnectionError(error: unknown): boolean {
  return error instanceof Error && error.message === NOT_READY_MESSAGE;
}
