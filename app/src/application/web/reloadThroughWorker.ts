import { findFailureCode } from '../startNotice';

/** Outlives a reload of the tab, and nothing else. */
const MARK = 'pelora:reloaded-through-worker';

/**
 * A worker refuses the page of another build, which comes from the server when a reload passes the worker by, with Shift
 * held; and a page that it hasn't served itself while another tab keeps all out for a moment. An ordinary reload brings the
 * worker's own page, as soon as it may start. At the first visit, a worker whose build is replaced on the server while it
 * fetches its files never starts. Then the reload brings the next build.
 */
const REFUSALS = [
  'LEGACY_ADMISSION_IDENTITY',
  'LEGACY_ADMISSION_SEALED',
  'LEGACY_ADMISSION_REVOKED',
  'LEGACY_ADMISSION_TARGET_REDUNDANT',
];

/** Tells whether a reload has begun: it is tried once. */
export function reloadThroughWorker(error: unknown): boolean {
  if (!REFUSALS.includes(findFailureCode(error)) || sessionStorage.getItem(MARK) !== null) return false;
  sessionStorage.setItem(MARK, '');
  location.reload();
  return true;
}

/** For a page that has started: the next time is another matter. */
export const forgetReload = (): void => sessionStorage.removeItem(MARK);
