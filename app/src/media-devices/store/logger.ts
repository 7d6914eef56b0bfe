import { createFeatureLogger } from '@pelora/features';

export const createMediaLogger = (name: string) => createFeatureLogger(`MediaDevices: ${name}`);

/** All that a log line says of a failure whose message may name a device or a file. */
export function errorNameOf(error: unknown): string {
  if (typeof error !== 'object' || error === null) return typeof error;
  return 'name' in error && typeof error.name === 'string' ? error.name : 'UnknownError';
}
