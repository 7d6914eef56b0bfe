import type { ApplicationVariant } from '../contracts/variants';
import { ApplicationSdkStorageError } from './storageError';

/** Version of the form in which the stores' snapshots are stored. Their keys begin with it. */
export const CACHE_VERSION = 14;
export const CACHE_VERSION_KEY = 'cacheVersion';

/** The stored version, or nothing when there is none. It may stand there as a number or as a text of digits. */
export function readLegacyCacheVersion(storage: Pick<Storage, 'getItem'>): number | undefined {
  const value = parse(storage.getItem(CACHE_VERSION_KEY));
  if (value === null) return undefined;
  const version = typeof value === 'string' && /^(?:0|[1-9]\d*)$/.test(value) ? Number(value) : value;
  if (!Number.isInteger(version) || (version as number) < 0 || (version as number) > CACHE_VERSION)
    throw new ApplicationSdkStorageError('UNSUPPORTED_LEGACY_CACHE_VERSION');
  return version as number;
}

function parse(text: string | null): unknown {
  try {
    return JSON.parse(text ?? 'null');
  } catch (error) {
    throw new ApplicationSdkStorageError('UNSUPPORTED_LEGACY_CACHE_VERSION', error);
  }
}

/**
 * The version of the snapshots that may be read, if any. They may only be trusted where the storage as a whole is of this
 * version, except on the web, whose page never kept the version up.
 */
export function resolveLegacyCacheVersion(
  variant: ApplicationVariant,
  storage: Pick<Storage, 'getItem'>,
): number | undefined {
  return readLegacyCacheVersion(storage) === CACHE_VERSION || variant === 'web' ? CACHE_VERSION : undefined;
}

export function assertCurrentCacheVersion(variant: ApplicationVariant, storage: Storage): void {
  if (resolveLegacyCacheVersion(variant, storage) === undefined)
    throw new ApplicationSdkStorageError('UNSUPPORTED_LEGACY_CACHE_VERSION');
}

/** As a JSON text of a text: so it has always been written. */
export function writeCacheVersion(storage: Storage): void {
  storage.setItem(CACHE_VERSION_KEY, JSON.stringify(String(CACHE_VERSION)));
}
