import type { CredentialStore, Validation } from '../contracts/storage';
import { hasPasswords, putPasswordsBack, takePasswordsOut } from '../credentials/connectionCredentials';
import { decodeAppSettings } from '../preferences/appSettings';
import { STORAGE_SCHEMAS, type Preferences } from '../preferences/catalogue';
import { connectionSettingsSchema, type StoredConnectionSettings } from '../preferences/connectionSettings';
import { assembleLegacyMediaDevicesPreferences } from '../preferences/legacyMediaDevices';
import { MEDIA_DEVICES_KEYS } from '../preferences/mediaDevices';
import { ensureNotificationsStack } from '../preferences/notifications';
import type { PreferenceId } from '../preferences/preferenceSchema';
import { assertCurrentCacheVersion } from './legacyCacheVersion';
import { ApplicationSdkStorageError } from './storageError';
import { parseJson } from './storageKeys';

/** Preferences that are the snapshot of a store, stored as one JSON text. */
export type SnapshotId = Exclude<PreferenceId, 'locale' | 'pwaState' | 'purgatoryAutoConnectionSettings'>;

/** Reads and writes the stored snapshots. Passwords never stand in them: `credentials` keeps these. */
export class StoredSnapshots {
  constructor(
    private readonly storage: Storage,
    private readonly credentials: CredentialStore,
  ) {}

  read<Id extends SnapshotId>(id: Id): Preferences[Id] | undefined;
  read(id: SnapshotId): unknown {
    assertCurrentCacheVersion(this.storage);
    if (id === 'mediaDevicesPreferences') return this.readMediaDevices();
    const text = this.storage.getItem(getKey(id));
    if (text === null) return undefined;
    const value = parseJson(text);
    // The parser's own error quotes the text, and with it what may be secret.
    if (value === undefined) throw new ApplicationSdkStorageError('LEGACY_SETTINGS_INVALID_JSON');
    const decoded = unwrap(decode(id, value));
    return id === 'connectionSettings'
      ? putPasswordsBack(decoded as StoredConnectionSettings, this.credentials)
      : decoded;
  }

  write(id: SnapshotId, value: unknown): void {
    assertCurrentCacheVersion(this.storage);
    const stored =
      id === 'connectionSettings' ? takePasswordsOut(value as StoredConnectionSettings, this.credentials) : value;
    this.storage.setItem(getKey(id), JSON.stringify(stored));
  }

  /** An earlier version left passwords in the text. */
  mustBeRewritten(id: SnapshotId): boolean {
    if (id !== 'connectionSettings') return false;
    const stored = connectionSettingsSchema.decode(parseJson(this.storage.getItem(getKey(id))));
    return stored.status === 'valid' && hasPasswords(stored.value);
  }

  private readMediaDevices() {
    const [preferences, systemDevices, userMedia, shareSettings] = MEDIA_DEVICES_KEYS.map((key) =>
      parseJson(this.storage.getItem(key)),
    );
    return assembleLegacyMediaDevicesPreferences({ preferences, systemDevices, userMedia, shareSettings });
  }
}

const getKey = (id: SnapshotId) => STORAGE_SCHEMAS[id].legacyKeys[0] ?? '';

function decode(id: SnapshotId, value: unknown): Validation<unknown> {
  if (id === 'appSettings') return decodeAppSettings(value);
  return STORAGE_SCHEMAS[id].decode(id === 'notifications' ? ensureNotificationsStack(value) : value);
}

export function unwrap<Value>(result: Validation<Value>): Value {
  if (result.status === 'valid') return result.value;
  throw new ApplicationSdkStorageError('LEGACY_SETTINGS_INVALID_DTO', result.issues);
}
