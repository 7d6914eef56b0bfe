import { msPerSecond } from '@pelora/utils';

/**
 * For whatever has to happen at a time of day: a longer timer stands still while the computer sleeps, and is late by as
 * much. Returns the end of it.
 */
export function watchSeconds(onSecond: () => void): () => void {
  const timer = setInterval(onSecond, msPerSecond);
  return () => clearInterval(timer);
}
