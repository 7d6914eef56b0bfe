/*
 * Maps the named records of one name space to prefixed keys of a `Storage`, with JSON as the text.
 * Reads, writes, listings and new subscriptions pass through `open`, which refuses them after
 * `dispose`. Changes by other pages arrive as `storage` events and reach handlers with the prefix
 * cut off. Keys of the older layout can be read raw, from a fixed list, but not written.
 */
import { runCleanups } from '@pelora/async';

import { STORE_NAMES_BY_VARIANT } from '../../migration/storeNames';
import { CACHE_VERSION, CACHE_VERSION_KEY } from '../../storage/legacyCacheVersion';
import { listStorageKeys } from '../../storage/storageKeys';
import { isFilledText } from '../checks';

/** The records of one name space. */
export interface PreferencesTransport {
  read(name: string): unknown;
  readLegacyRaw(key: string): string | null;
  listNames(): string[];
  write(name: string, value: unknown): void;
  remove(name: string): void;
  /** Tells what other pages change. `null` stands for all of it. */
  subscribe(handler: (name: string | null) => void): () => void;
  dispose(): void;
}

const storeKeys = Object.values(STORE_NAMES_BY_VARIANT).flatMap((names) =>
  names.map((name) => `${CACHE_VERSION}:${name}`),
);
const LEGACY_STORAGE_KEYS = Object.freeze([...new Set(['lang', CACHE_VERSION_KEY, 'pwaState', ...storeKeys])]);

function assertStorageName(value: unknown): string {
  if (!isFilledText(value)) throw new TypeError('Application SDK storage name must be a non-empty string');
  return value;
}

/** What the keys and locks of a name space begin with. */
export const getNamespacePrefix = (namespace: string) =>
  `pelora:application-sdk:${encodeURIComponent(assertStorageName(namespace))}:`;

export function createPreferencesTransport(
  namespace: string,
  storage: Storage = localStorage,
  page: EventTarget = window,
): PreferencesTransport {
  // The name space is encoded, so its own colons can't be mistaken for separators: `a:b` gives
  // `pelora:application-sdk:a%3Ab:preferences:`.
  const prefix = `${getNamespacePrefix(namespace)}preferences:`;
  const subscriptions = new Set<() => void>();
  let isDisposed = false;
  const open = () => {
    if (isDisposed) throw new Error('Application SDK preferences storage is disposed');
    return storage;
  };
  const toKey = (name: string) => prefix + assertStorageName(name);

  return {
    read(name) {
      // A missing record gives `undefined`, whereas a stored JSON `null` gives `null`.
      const text = open().getItem(toKey(name));
      try {
        return text === null ? undefined : (JSON.parse(text) as unknown);
      } catch {
        // The parser's own error quotes the text.
        throw new Error('Application SDK persisted JSON is invalid');
      }
    },
    readLegacyRaw(key) {
      if (!LEGACY_STORAGE_KEYS.includes(key)) throw new Error('Application SDK legacy storage key is not allowed');
      return open().getItem(key);
    },
    listNames: () =>
      listStorageKeys(open())
        .filter((key) => key.startsWith(prefix))
        .map((key) => key.slice(prefix.length)),
    write: (name, value) => open().setItem(toKey(name), JSON.stringify(value)),
    remove: (name) => open().removeItem(toKey(name)),
    subscribe(handler) {
      open();
      const tell = (event: Event) => {
        const { key, storageArea } = event as StorageEvent;
        // The same event type also reports changes of the session storage.
        if (storageArea !== storage) return;
        // The key is `null` when the whole storage was cleared, which concerns every name space.
        if (key === null) handler(null);
        else if (key.startsWith(prefix)) handler(key.slice(prefix.length));
      };
      const unsubscribe = () => {
        // Taken out of the set, so that `dispose` doesn't run it a second time.
        subscriptions.delete(unsubscribe);
        page.removeEventListener('storage', tell);
      };
      subscriptions.add(unsubscribe);
      page.addEventListener('storage', tell);
      return unsubscribe;
    },
    dispose() {
      // Set first, so that nothing can subscribe while the subscriptions are being ended.
      isDisposed = true;
      runCleanups(subscriptions, 'Failed to dispose preferences storage subscriptions');
    },
  };
}
