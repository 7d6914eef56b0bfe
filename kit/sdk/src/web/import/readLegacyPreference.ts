/*
 * Finds the old keys of one preference in the schema, reads them through the raw legacy reader and
 * gives the decoded value, or undefined where nothing was stored. The locale and the PWA state are
 * taken as plain text and return early. The other preferences need a cache version, which is
 * resolved before the read and has to be the same after it. Malformed JSON met by the strict
 * parser and values that fail to decode end in a storage error, so they do not pass for an absent
 * preference.
 */
import type { ApplicationVariant } from '../../contracts/variants';
import { STORAGE_SCHEMAS } from '../../preferences/catalogue';
import { decodeLegacyValue } from '../../preferences/decodeLegacyValue';
import { readLegacyMediaDevices } from '../../preferences/legacyMediaDevices';
import type { PreferenceId } from '../../preferences/preferenceSchema';
import { toPwaState } from '../../preferences/pwaState';
import { CACHE_VERSION_KEY, resolveLegacyCacheVersion } from '../../storage/legacyCacheVersion';
import { ApplicationSdkStorageError } from '../../storage/storageError';
import { parseJson } from '../../storage/storageKeys';
import { ensure } from '../checks';
import type { PreferencesTransport } from '../storage/createPreferencesTransport';

/** One preference as earlier versions left it, in keys of its own. */
export function readLegacyPreference(
  variant: ApplicationVariant,
  id: PreferenceId,
  { readLegacyRaw }: Pick<PreferencesTransport, 'readLegacyRaw'>,
): unknown {
  const { legacyKeys } = STORAGE_SCHEMAS[variant][id];
  const [key] = legacyKeys;
  if (key === undefined) return undefined;
  if (id === 'locale' || id === 'pwaState') {
    const text = readLegacyRaw(key) ?? undefined;
    return id === 'pwaState' && text !== undefined ? toPwaState(text) : text;
  }

  const resolveVersion = () => {
    // The parsed result is dropped. The call is here to throw INVALID_LEGACY_JSON for a malformed
    // version entry before the resolver reads the same key.
    parseStrictly(readLegacyRaw(CACHE_VERSION_KEY));
    return resolveLegacyCacheVersion(variant, { getItem: readLegacyRaw });
  };
  const version = resolveVersion();
  if (version === undefined) return undefined;
  const value =
    id === 'mediaDevicesPreferences'
      ? readLegacyMediaDevices(legacyKeys, (name) => parseJson(readLegacyRaw(name)))
      : parseStrictly(readLegacyRaw(key));
  // Storage can change between two reads. If the version differs now, the value may not belong to
  // the one resolved above, so it is refused.
  ensure(resolveVersion() === version, 'UNSUPPORTED_LEGACY_CACHE_VERSION');
  if (value === undefined) return undefined;

  const decoded = decodeLegacyValue(variant, id, value);
  if (decoded.status === 'invalid') throw new ApplicationSdkStorageError('INVALID_LEGACY_DTO', decoded.issues);
  return decoded.value;
}

function parseStrictly(text: string | null): unknown {
  try {
    return text === null ? undefined : JSON.parse(text);
  } catch {
    // The parser's own error quotes the text, and with it what may be secret.
    throw new ApplicationSdkStorageError('INVALID_LEGACY_JSON');
  }
}
