/** An operation that the call can't take in its present status. */
export class InvalidStateError extends Error {
  override readonly name = 'InvalidStateError';

  constructor(readonly status: number) {
    super(`Invalid status: ${status}`);
  }
}

export class NotSupportedError extends Error {
  override readonly name = 'NotSupportedError';
}
