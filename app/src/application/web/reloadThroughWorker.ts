import { findFailureCode } from '../startNotice';

/** Outlives a reload of the tab, and nothing else. */
const MARK = 'pelora:reloaded-through-worker';

/**
 * A worker refuses the page of another build. Such a one comes from the server when a reload passes the worker by, with
 * Shift held; an ordinary reload brings the worker's own. Tells whether one has begun: it is tried once.
 */
export function reloadThroughWorker(error: unknown): boolean {
  if (findFailureCode(error) !== 'LEGACY_ADMISSION_IDENTITY' || sessionStorage.getItem(MARK) !== null) return false;
  sessionStorage.setItem(MARK, '');
  location.reload();
  return true;
}

/** For a page that has started: the next time is another matter. */
export const forgetReload = (): void => sessionStorage.removeItem(MARK);
