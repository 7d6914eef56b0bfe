/*
 * Turns any failure into a storage error with a code, picked by the name of the browser's error;
 * an error that is a storage error already passes unchanged.
 */
import { ApplicationSdkStorageError } from '../../storage/storageError';

export function toStorageError(failure: unknown): ApplicationSdkStorageError {
  if (failure instanceof ApplicationSdkStorageError) return failure;
  const name = failure instanceof Error ? failure.name : undefined;
  if (name === 'QuotaExceededError') return new ApplicationSdkStorageError('STORAGE_QUOTA_EXCEEDED', failure);
  if (name === 'SecurityError') return new ApplicationSdkStorageError('STORAGE_UNAVAILABLE', failure);
  return new ApplicationSdkStorageError('PREFERENCES_STORAGE_FAILURE', failure);
}
