/*
 * Keeps the library and the local scene's pictures in two IndexedDB databases, and reads the
 * legacy library from localStorage. Database access goes through withStore, which opens the
 * database for one task and closes it afterwards. Pictures carry the time of their last use:
 * getFiles and saveFiles renew it, and clearObsoleteFiles deletes by it.
 */
import type { LegacyLibraryStorage, LibraryStorage, SceneFile } from '@pelora/whiteboard-editor/scene';
import { type IDBPDatabase, openDB } from 'idb';

import { RETENTION_MS } from '../constants';
import { whiteboardLogger } from '../logger';
import type { LoadedFiles, SavedFiles } from '../storage/RoomFileManager';
import { readJson, WhiteboardStorageKeys } from './localEntries';

type StoredFile = SceneFile & { lastRetrieved?: number };

const { IDB_LIBRARY, __LEGACY_LOCAL_STORAGE_LIBRARY: LEGACY_LIBRARY } = WhiteboardStorageKeys;
const LIBRARY_RECORD = 'libraryData';

/**
 * The prefix "files" gives the database "files-db" with the store "files-store". The store is
 * created in the upgrade step, which runs when the database is new, so a further store would need
 * a higher version number.
 */
async function withStore<Result>(prefix: string, task: (database: IDBPDatabase, store: string) => Promise<Result>) {
  const store = `${prefix}-store`;
  const database = await openDB(`${prefix}-db`, 1, { upgrade: (created) => void created.createObjectStore(store) });
  try {
    // Without the await, the database would be closed as soon as the task had begun, and a task of
    // several calls, like clearObsoleteFiles, would fail at its next one.
    return await task(database, store);
  } finally {
    database.close();
  }
}

export const WhiteboardLibraryStore: LibraryStorage = {
  load: () => withStore<unknown>(IDB_LIBRARY, (database, store) => database.get(store, LIBRARY_RECORD)),
  async save(data) {
    await withStore(IDB_LIBRARY, (database, store) => database.put(store, data, LIBRARY_RECORD));
  },
};

export const legacyLibrary: LegacyLibraryStorage = {
  load() {
    const libraryItems = readJson(LEGACY_LIBRARY);
    // An entry that is missing, broken or no array counts as no library.
    return Array.isArray(libraryItems) ? { libraryItems } : undefined;
  },
  clear: () => localStorage.removeItem(LEGACY_LIBRARY),
};

const readFile = (id: string) =>
  withStore<StoredFile | undefined>('files', (database, store) => database.get(store, id));

const writeFile = (file: SceneFile) =>
  withStore('files', (database, store) => database.put(store, { ...file, lastRetrieved: Date.now() }, file.id));

/** The pictures of the scene that is kept on this computer. */
export const WhiteboardFileStore = {
  async getFiles(ids: readonly string[]): Promise<LoadedFiles> {
    const found = await Promise.all(ids.map((id) => readFile(id).catch(whiteboardLogger)));
    const loadedFiles = found.flatMap((file) => file ?? []);
    // Writing the pictures back renews their lastRetrieved. A failure here is merely logged, as
    // the picture itself has been loaded.
    await Promise.all(loadedFiles.map((file) => writeFile(file).catch(whiteboardLogger)));
    // Promise.all keeps the order of the ids, so a gap in `found` points to its id: of a, b and c
    // with b missing, a and c are loaded and b is errored.
    return { loadedFiles, erroredFiles: new Set(ids.filter((_id, index) => !found[index])) };
  },

  async saveFiles({ addedFiles }: { addedFiles: readonly SceneFile[] }): Promise<SavedFiles> {
    const savedFiles = new Set<string>();
    const erroredFiles = new Set<string>();
    for (const file of addedFiles) {
      // Caught per picture, so that one failure doesn't keep the rest from being stored.
      try {
        await writeFile(file);
        savedFiles.add(file.id);
      } catch (error) {
        whiteboardLogger('A picture was not kept', error);
        erroredFiles.add(file.id);
      }
    }
    return { savedFiles, erroredFiles };
  },

  clearObsoleteFiles: ({ currentFileIds }: { currentFileIds: readonly string[] }): Promise<void> =>
    withStore('files', async (database, store) => {
      // A picture of the current scene stays however old it is. A record without lastRetrieved
      // counts as last used in 1970, so it goes unless the scene uses it.
      for (const { id, lastRetrieved = 0 } of (await database.getAll(store)) as StoredFile[])
        if (!currentFileIds.includes(id) && Date.now() - lastRetrieved > RETENTION_MS) await database.delete(store, id);
    }),
};
