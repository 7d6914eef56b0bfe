type Failure = { name: string; message: string };

/** What the browser fails with, whatever its type. */
export function readFailure(error: unknown): Failure {
  const { name = '', message = '' } = (error ?? {}) as Partial<Failure>;
  return { name, message };
}

export function isNotReadableVideoSource(error: unknown): boolean {
  const { name, message } = readFailure(error);
  return name === 'NotReadableError' && ['Could not start video source', 'Device in use'].includes(message);
}

export function isNotReadableAudioSource(error: unknown): boolean {
  const { name, message } = readFailure(error);
  return name === 'NotReadableError' && message === 'Could not start audio source';
}

/** Others are there, but not the one that was asked for. */
export function isMissingDevice(error: unknown): boolean {
  return (
    readFailure(error).name === 'OverconstrainedError' && (error as OverconstrainedError).constraint === 'deviceId'
  );
}

/** The user, or a setting of the page, refuses. */
export function isPermissionDeniedError(error: unknown): boolean {
  const { message } = readFailure(error);
  // The second is what a cancelled screen picker says.
  return message === 'Permission denied' || message === 'Permission denied by user';
}

export function isPermissionDeniedBySystemError(error: unknown): boolean {
  return readFailure(error).message === 'Permission denied by system';
}
