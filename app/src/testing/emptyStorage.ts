import { deleteDB } from 'idb';

/** Leaves the page's origin as a new installation finds it. A database that is still open somewhere holds this up. */
export async function emptyStorage(): Promise<void> {
  localStorage.clear();
  const databases = await indexedDB.databases();
  await Promise.all(databases.map(({ name = '' }) => deleteDB(name)));
  const files = await navigator.storage.getDirectory();
  const names = [];
  for await (const name of files.keys()) names.push(name);
  for (const name of names) await files.removeEntry(name, { recursive: true });
}
