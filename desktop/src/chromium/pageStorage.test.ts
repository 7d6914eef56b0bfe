/*
 * Tries the keeping and restoring of page storage on real files in a temporary profile. A test
 * lays out a storage, has `keepPageStorage` copy it, changes it as a browser or a fault would, and
 * checks what `restorePageStorage` leaves on the disk. Sizes and contents decide the outcome, so
 * the texts are chosen for their length and for how they begin.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

import { expect, onTestFinished, test } from 'vitest';

import { keepPageStorage, restorePageStorage } from './pageStorage';

/**
 * Its 500 bytes are above the 200 below which a storage counts as empty.
 */
const first = '1'.repeat(500);
/** The browser adds to its log. */
const second = first + '2'.repeat(500);
const empty = 'VERSION 1';

function createProfile() {
  const profile = mkdtempSync(join(tmpdir(), 'profile-'));
  onTestFinished(() => rmSync(profile, { recursive: true }));
  const storage = join(profile, 'Default/Local Storage/leveldb');
  const file = join(storage, '000003.log');
  // Overwrites just these three files, so a table that a test has added stays. `CURRENT` has to
  // name a list with something in it, or `keepPageStorage` would copy nothing.
  const store = (text: string) => {
    mkdirSync(storage, { recursive: true });
    writeFileSync(join(storage, 'CURRENT'), 'MANIFEST-000001\n');
    writeFileSync(join(storage, 'MANIFEST-000001'), 'files');
    writeFileSync(file, text);
  };
  return { profile, storage, store, read: () => readFileSync(file, 'utf8') };
}

test('what pages have stored comes back when the browser has thrown it away, and only then', () => {
  const { profile, store, read } = createProfile();
  store(first);
  keepPageStorage(profile);
  store(second);
  restorePageStorage(profile);
  expect(read()).toBe(second);

  store(empty);
  // Copies nothing, as 9 bytes are below 200. Otherwise the good copy would be gone right before
  // it is needed.
  keepPageStorage(profile);
  restorePageStorage(profile);
  expect(read()).toBe(first);
});

test('what can not come back at once does so at a later start, whatever has been stored meanwhile', () => {
  const { profile, storage, store, read } = createProfile();
  store(first);
  keepPageStorage(profile);
  const folder = dirname(storage);
  rmSync(folder, { recursive: true });
  // A plain file in place of the folder makes the copying fail. By then the copy has been renamed
  // to the owed one, which waits for the next start.
  writeFileSync(folder, 'nothing can be written below this');
  restorePageStorage(profile);

  rmSync(folder);
  store(second);
  // This copy is of `second`, but the owed `first` goes before it and then becomes the copy
  // itself.
  keepPageStorage(profile);
  restorePageStorage(profile);
  expect(read()).toBe(first);
  store(second);
  restorePageStorage(profile);
  expect(read()).toBe(second);
});

const tidiedUp = { CURRENT: 'MANIFEST-000006\n', 'MANIFEST-000006': 'new files', '000003.log': undefined };

// At least 500 bytes of logs and tables remain in each case, so the comparison with the copy
// decides, not emptiness. In the last one the table has 1001 bytes against 1000 copied: the copy
// is incomplete, and even the emptied log brings nothing back.
test.each<[string, Record<string, string | undefined>, boolean]>([
  ['an empty list', { 'MANIFEST-000001': '' }, true],
  ['a list of which the beginning is gone', { 'MANIFEST-000001': '\0\0\0\0\0 and more' }, true],
  ['no list', { 'MANIFEST-000001': undefined }, true],
  ['the name of no list', { CURRENT: '' }, true],
  ['an empty table', { '000005.ldb': '' }, true],
  ['one table less and nothing else new', { '000005.ldb': undefined }, true],
  ['one table less and more in its list', { '000005.ldb': undefined, 'MANIFEST-000001': 'files and more' }, false],
  ['one table less and a new log', { '000005.ldb': undefined, '000006.log': 'new' }, false],
  ['a log that was cut short', { '000003.log': first.slice(1) }, true],
  ['more in its log and its list', { '000003.log': second, 'MANIFEST-000001': 'files and more' }, false],
  ['its log in a new table', { ...tidiedUp, '000007.ldb': first }, false],
  ['a table that the copy has only in part', { '000005.ldb': `${second}2`, '000003.log': '' }, false],
])('a storage with %s', (_name, changes, isDamaged) => {
  const { profile, storage, store } = createProfile();
  const read = () => readdirSync(storage).map((name) => [name, readFileSync(join(storage, name), 'utf8')]);
  store(first);
  writeFileSync(join(storage, '000005.ldb'), second);
  keepPageStorage(profile);
  const before = read();
  for (const [name, text] of Object.entries(changes))
    if (text === undefined) rmSync(join(storage, name));
    else writeFileSync(join(storage, name), text);
  const after = read();
  restorePageStorage(profile);
  expect(read()).toEqual(isDamaged ? before : after);
});

test('a storage with a table that can not be read', () => {
  const { profile, storage, store } = createProfile();
  const table = join(storage, '000005.ldb');
  store(first);
  writeFileSync(table, second);
  keepPageStorage(profile);
  rmSync(table);
  // Reading a folder as a file throws, which `readStored` turns into zero bytes.
  mkdirSync(table);
  restorePageStorage(profile);
  expect(readFileSync(table, 'utf8')).toBe(second);
});

test('a storage that could not be opened again never takes the place of its copy', () => {
  const { profile, storage, store, read } = createProfile();
  store(first);
  keepPageStorage(profile);
  store(second);
  writeFileSync(join(storage, 'MANIFEST-000001'), '');
  // The empty list keeps this storage from being copied, though its log has 1000 bytes.
  keepPageStorage(profile);
  restorePageStorage(profile);
  expect(read()).toBe(first);
});
