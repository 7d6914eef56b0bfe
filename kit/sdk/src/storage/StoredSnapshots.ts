/*
 * Keeps each preference snapshot as text under the first legacy key that its variant's schema
 * names. A read fetches that text, refuses an outdated cache version, parses and decodes, and
 * throws on a value that does not decode; a write runs the other way without validating.
 * Connection settings take one more step in both directions, because their passwords live in the
 * credential store and are joined to the settings only in memory.
 */
import type { CredentialStore, Validation } from '../contracts/storage';
import type { ApplicationVariant } from '../contracts/variants';
import { hasPasswords, putPasswordsBack, takePasswordsOut } from '../credentials/connectionCredentials';
import { STORAGE_SCHEMAS, type Preferences } from '../preferences/catalogue';
import type { StoredConnectionSettings } from '../preferences/connectionSettings';
import { decodeLegacyValue } from '../preferences/decodeLegacyValue';
import { readLegacyMediaDevices } from '../preferences/legacyMediaDevices';
import type { PreferenceId } from '../preferences/preferenceSchema';
import { toPwaState } from '../preferences/pwaState';
import { assertCurrentCacheVersion } from './legacyCacheVersion';
import { ApplicationSdkStorageError } from './storageError';
import { parseJson } from './storageKeys';

/** Preferences that are the snapshot of a store. Each is stored as one JSON text, but "pwaState" as its bare name. */
export type SnapshotId = Exclude<PreferenceId, 'locale' | 'purgatoryAutoConnectionSettings'>;

/** Reads and writes the stored snapshots. Passwords never stand in them: `credentials` keeps these. */
export class StoredSnapshots {
  constructor(
    private readonly variant: ApplicationVariant,
    private readonly storage: Storage,
    private readonly credentials: CredentialStore,
  ) {}

  read<Id extends SnapshotId>(id: Id): Preferences[Id] | undefined;
  read(id: SnapshotId): unknown {
    const { variant, storage } = this;
    const text = this.readText(id);
    // This comes before the version check and the JSON parser: the text is a bare name, so parsing
    // it as JSON would fail.
    if (id === 'pwaState') return text === null ? undefined : toPwaState(text);
    assertCurrentCacheVersion(variant, storage);
    // Media devices are gathered from a whole list of keys, so the single text read above plays no
    // part here.
    if (id === 'mediaDevicesPreferences')
      return readLegacyMediaDevices(STORAGE_SCHEMAS[variant][id].legacyKeys, (key) => parseJson(storage.getItem(key)));
    if (text === null) return undefined;

    const value = parseJson(text);
    // The parser's own error quotes the text, and with it what may be secret.
    if (value === undefined) throw new ApplicationSdkStorageError('LEGACY_SETTINGS_INVALID_JSON');
    const decoded = unwrap(decodeLegacyValue(variant, id, value));
    return id === 'connectionSettings'
      ? putPasswordsBack(decoded as StoredConnectionSettings, this.credentials)
      : decoded;
  }

  write(id: SnapshotId, value: unknown): void {
    // Checked before anything is changed, so a refused version leaves both the credentials and the
    // stored text alone.
    assertCurrentCacheVersion(this.variant, this.storage);
    const stored =
      id === 'connectionSettings' ? takePasswordsOut(value as StoredConnectionSettings, this.credentials) : value;
    // A string goes in as it is, which keeps "pwaState" a bare name; everything else becomes JSON.
    this.storage.setItem(this.getKey(id) ?? '', typeof stored === 'string' ? stored : JSON.stringify(stored));
  }

  /** An earlier version left passwords in the text. */
  mustBeRewritten(id: SnapshotId): boolean {
    if (id !== 'connectionSettings') return false;
    // Looks at the raw decoded value, since `read` would already have put the passwords back. Text
    // that does not decode as valid answers false here, where `read` throws.
    const stored = STORAGE_SCHEMAS[this.variant][id].decode(parseJson(this.readText(id)));
    return stored.status === 'valid' && hasPasswords(stored.value);
  }

  private getKey(id: SnapshotId): string | undefined {
    return STORAGE_SCHEMAS[this.variant][id].legacyKeys[0];
  }

  private readText(id: SnapshotId): string | null {
    const key = this.getKey(id);
    return key === undefined ? null : this.storage.getItem(key);
  }
}

export function unwrap<Value>(result: Validation<Value>): Value {
  if (result.status === 'valid') return result.value;
  throw new ApplicationSdkStorageError('LEGACY_SETTINGS_INVALID_DTO', result.issues);
}
