import type { ApplicationVariant } from '../contracts/variants';
import {
  CACHE_VERSION,
  CACHE_VERSION_KEY,
  readLegacyCacheVersion,
  writeCacheVersion,
} from '../storage/legacyCacheVersion';
import type { LegacyStoragePorts } from '../storage/legacyStoragePlatform';
import { runPreparedLegacyStartup, type PreparedStartup } from '../storage/runPreparedLegacyStartup';
import { ApplicationSdkStorageError } from '../storage/storageError';
import { STORE_NAMES_BY_VARIANT } from './storeNames';

export interface LegacyCacheState {
  status: 'unchanged' | 'initialized';
  cacheVersion: typeof CACHE_VERSION;
}

/**
 * Makes sure that the stored snapshots are of this version before the storage trusts them. Normally the migration has
 * seen to it when the page was loaded.
 */
export function bootstrapLegacyCache({
  variant,
  ports,
  storage,
}: {
  variant: ApplicationVariant;
  ports: LegacyStoragePorts;
  storage: Storage;
}): PreparedStartup<LegacyCacheState> {
  return runPreparedLegacyStartup(ports, ({ permit, assertOpen }) => {
    function access<Result>(use: () => Result): Result {
      assertOpen();
      permit.assertActive();
      const result = use();
      assertOpen();
      permit.assertActive();
      return result;
    }
    const readVersion = () => access(() => readLegacyCacheVersion(storage));
    const readVersionText = () => access(() => storage.getItem(CACHE_VERSION_KEY));

    const text = readVersionText();
    if (readVersion() === CACHE_VERSION || variant === 'web')
      return { status: 'unchanged', cacheVersion: CACHE_VERSION };
    // Another page may be doing the same: a second look finds it out.
    for (let look = 0; look < 2; look++) {
      // Without the version that vouches for them, nobody knows what these snapshots are.
      if (
        STORE_NAMES_BY_VARIANT[variant].some(
          (name) => access(() => storage.getItem(`${CACHE_VERSION}:${name}`)) !== null,
        )
      )
        throw new ApplicationSdkStorageError('LEGACY_CACHE_UNVERIFIED_SNAPSHOT');
      if (readVersionText() !== text) throw new ApplicationSdkStorageError('LEGACY_CACHE_VERSION_CHANGED');
    }
    access(() => writeCacheVersion(storage));
    if (readVersion() !== CACHE_VERSION) throw new ApplicationSdkStorageError('LEGACY_CACHE_VERSION_CHANGED');
    return { status: 'initialized', cacheVersion: CACHE_VERSION };
  });
}
