import { findFailureCode } from '../startNotice';

/** Outlives a reload of the tab, and nothing else. */
const MARK = 'pelora:reloaded-through-worker';

/**
 * A reload that passes the worker by, with Shift held, brings the server's page. That may be of a newer build than the
 * worker, which then refuses it; an ordinary reload brings the worker's own. Tells whether one has begun: it is tried once.
 */
export function reloadThroughWorker(error: unknown): boolean {
  if (findFailureCode(error) !== 'LEGACY_ADMISSION_IDENTITY' || navigator.serviceWorker.controller) return false;
  if (sessionStorage.getItem(MARK) !== null) return false;
  sessionStorage.setItem(MARK, '');
  location.reload();
  return true;
}

/** For a page that has started: the next time is another matter. */
export const forgetReload = (): void => sessionStorage.removeItem(MARK);
