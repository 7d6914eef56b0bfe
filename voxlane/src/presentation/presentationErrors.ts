import { isRepeatCanceledError } from '@pelora/async';

/** The server was not told of the presentation, so it was taken back. */
export class PresentationReinviteError extends Error {
  override name = 'PresentationReinviteError';
  constructor(cause: unknown) {
    super('Presentation renegotiation failed', { cause });
  }
}

export class PresentationTrackError extends Error {
  override name = 'PresentationTrackError';
  constructor(cause: unknown) {
    super('Failed to attach presentation track', { cause });
  }
}

/** Whoever asked for the start has given it up. */
export function hasCanceledStartPresentationError(error: unknown): boolean {
  return isRepeatCanceledError(error);
}
