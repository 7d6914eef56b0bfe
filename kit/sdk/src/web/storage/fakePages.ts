/*
 * Builds an in-memory origin in which several engines can run side by side. Storage, locks,
 * credentials and the noted revision are shared by all its pages, so they compete as tabs would.
 * Each call of `createPlatform` adds a transport and a writer id of its own.
 */
import { createCredentialStore } from '../../credentials/createCredentialStore';
import { createFakeStoragePorts, MemoryStorage } from '../../storage/fakes';
import { createPreferencesTransport } from './createPreferencesTransport';
import { PreferencesEngine } from './PreferencesEngine';
import type { StoragePlatform } from './storagePlatform';

/** For tests in Node: one origin, in which pages open the name space "test". No page hears what another one writes. */
export function createFakeOrigin(entries: Record<string, string> = {}) {
  const storage = new MemoryStorage(entries);
  const ports = createFakeStoragePorts();
  const events = new EventTarget();
  const credentials = createCredentialStore({ space: 'test', key: undefined, storage });
  // Stands in for the database: a number that a page has noted is seen by the next one at once.
  let noted: number | undefined;
  const createPlatform = (): StoragePlatform => ({
    preferences: createPreferencesTransport('test', storage, events),
    locks: ports.locks,
    revisionNote: { read: async () => noted, write: async (revision) => (noted = revision) },
    credentials,
    writerId: crypto.randomUUID(),
    page: events,
  });
  const open = async () => {
    const engine = new PreferencesEngine('web', 'test', createPlatform());
    await engine.start();
    return engine;
  };
  // `records` has its own transport, so it still works after a page has disposed of its one.
  return { storage, ports, events, createPlatform, open, records: createPlatform().preferences };
}
