/*
 * Runs the contacts table against the browser's IndexedDB in two tests: one breaks a save by
 * closing its connection, the other lets two saves overlap. Each begins with emptied storage and
 * ends by comparing what readAll returns.
 */
import { openDB } from 'idb';
import { expect, onTestFinished, test, vi } from 'vitest';

import { emptyStorage } from '../../testing';
import { LOCAL_TABLES } from './localTables';

/** A full disk makes the browser close the database, and some of what is under way then gets no answer at all. */
test('a save fails when the browser closes the database under it, and the next one goes through', async () => {
  await emptyStorage();
  const { contacts } = LOCAL_TABLES;
  await contacts.replaceAll(() => [{ uuid: 'before' }]);

  // A transaction commits once it has no request left, so asking for a new count after each answer
  // keeps this one open. The save needs the same store for writing and has to wait behind it.
  const other = await openDB('db-contacts');
  const { store, done } = other.transaction('contacts-list', 'readwrite');
  let isHeld = true;
  const holdUp = async (): Promise<void> => {
    await store.count();
    if (isHeld) await holdUp();
  };
  const held = holdUp();

  // Spied on only now, so that the first recorded context is the save's own connection and not the
  // one held above.
  const begun = vi.spyOn(IDBDatabase.prototype, 'transaction');
  onTestFinished(() => begun.mockRestore());
  const outcome = contacts.replaceAll(() => [{ uuid: 'lost' }]).catch((error: Error) => error.message);
  await expect.poll(() => begun.mock.contexts.length).toBe(1);
  (begun.mock.contexts[0] as IDBDatabase).dispatchEvent(new Event('close'));
  expect(await outcome).toContain('closed the database');

  isHeld = false;
  await Promise.all([held, done]);
  other.close();
  await contacts.replaceAll(() => [{ uuid: 'after' }]);
  expect(await contacts.readAll()).toEqual([{ uuid: 'after' }]);
});

test('two tabs that save at once both find what the other has saved, and a change that fails leaves the table alone', async () => {
  await emptyStorage();
  const { contacts } = LOCAL_TABLES;
  const add = (uuid: string) => contacts.replaceAll((rows) => [...(rows as object[]), { uuid }]);
  await Promise.all([add('a'), add('b')]);
  // The second row has no uuid and its put throws after the table has been cleared and given 'c'.
  // The abort brings back a and b.
  await expect(contacts.replaceAll(() => [{ uuid: 'c' }, { name: 'Without a key' }])).rejects.toThrow('key');
  expect(await contacts.readAll()).toEqual([{ uuid: 'a' }, { uuid: 'b' }]);
});
