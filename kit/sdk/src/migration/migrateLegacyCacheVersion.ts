import { isValidObject } from '@pelora/utils';

import { CACHE_VERSION, CACHE_VERSION_KEY, writeCacheVersion } from '../storage/legacyCacheVersion';
import { listStorageKeys, parseJson } from '../storage/storageKeys';
import { LEGACY_STORE_NAMES } from './storeNames';

const OLDEST_MIGRATABLE_CACHE_VERSION = 13;

/**
 * Brings the stored snapshots to the current version. Runs when the page is loaded, before anything reads one. What is
 * older than the last version, newer than this client, or of no known version is given up.
 */
export function migrateLegacyCacheVersion(storage: Storage = localStorage): void {
  const version = parseJson(storage.getItem(CACHE_VERSION_KEY));
  const number = typeof version === 'string' || typeof version === 'number' ? Number(version) : undefined;
  if (number === CACHE_VERSION) return;
  if (number === OLDEST_MIGRATABLE_CACHE_VERSION) {
    const hasMovedAll = LEGACY_STORE_NAMES.map((name) => moveSnapshot(storage, name)).every(Boolean);
    if (!hasMovedAll) purge(storage, OLDEST_MIGRATABLE_CACHE_VERSION);
  } else {
    purge(storage, CACHE_VERSION);
    storage.removeItem('lang');
  }
  writeCacheVersion(storage);
}

/** False when the snapshot is lost. */
function moveSnapshot(storage: Storage, name: (typeof LEGACY_STORE_NAMES)[number]): boolean {
  const source = `${OLDEST_MIGRATABLE_CACHE_VERSION}:${name}`;
  const target = `${CACHE_VERSION}:${name}`;
  const text = toCurrentText(name, storage.getItem(source));
  if (text === undefined) return true;
  const hasRoom = tryToWrite(storage, target, text);
  storage.removeItem(source);
  // In a full storage the old entry has just made room for the new one.
  return hasRoom || tryToWrite(storage, target, text);
}

/** Nothing when there is no snapshot, or none that can be read. */
function toCurrentText(name: string, text: string | null): string | undefined {
  const snapshot = parseJson(text);
  if (text === null || snapshot == null) return undefined;
  if (name !== 'appSettingsStore' || !isValidObject(snapshot)) return text;
  return JSON.stringify(convertAutoPictureInPicture(snapshot));
}

function tryToWrite(storage: Storage, key: string, text: string): boolean {
  try {
    storage.setItem(key, text);
    return true;
  } catch {
    return false;
  }
}

/** In version 14 the one switch became a choice of three. */
export function convertAutoPictureInPicture({
  isAutoPictureInPictureEnabled: isEnabled,
  ...settings
}: Record<string, unknown>): Record<string, unknown> {
  if (settings.pictureInPictureMode !== undefined || typeof isEnabled !== 'boolean') return settings;
  return { ...settings, pictureInPictureMode: isEnabled ? 'always' : 'never' };
}

/** Removes the snapshots of all versions up to `newest`. */
function purge(storage: Storage, newest: number): void {
  for (const key of listStorageKeys(storage)) {
    const [, version, name] = /^(\d+):(.*)$/s.exec(key) ?? [];
    if (Number(version) <= newest && LEGACY_STORE_NAMES.some((known) => known === name)) storage.removeItem(key);
  }
}
