import { createStorageLocks } from '../../storage/storageLocks';
import { isFilledText } from '../checks';
import { requestActivationWorker } from './protocol';

/** The worker's id for the page completes it: the one that the browser notes with a lock is another. */
const LOCK_PREFIX = 'pelora:application-sdk:silent-page:';

/**
 * Tells the worker that this page writes nothing that is stored, so that no other has to wait for it. That holds until the
 * function that it resolves with is called, or the page is gone.
 */
export async function declareSilent(): Promise<() => void> {
  const worker = (await navigator.serviceWorker.getRegistration('/'))?.active;
  const { clientId } = worker ? await requestActivationWorker(worker, { type: 'identify' }) : {};
  // The worker of an earlier build gives none.
  const lock = isFilledText(clientId) && (await createStorageLocks().acquire(LOCK_PREFIX + clientId, 'shared').promise);
  return () => lock && lock.release();
}

export async function createSilenceCheck(): Promise<(clientId: string) => boolean> {
  const { held = [] } = await navigator.locks.query();
  const names = new Set(held.map(({ name }) => name));
  return (clientId) => names.has(LOCK_PREFIX + clientId);
}
