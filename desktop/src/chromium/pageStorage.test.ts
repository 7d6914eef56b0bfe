import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

import { expect, onTestFinished, test } from 'vitest';

import { keepPageStorage, restorePageStorage } from './pageStorage';

const [first, second, empty] = ['1'.repeat(5000), '2'.repeat(5000), 'VERSION 1'];

function createProfile() {
  const profile = mkdtempSync(join(tmpdir(), 'profile-'));
  onTestFinished(() => rmSync(profile, { recursive: true }));
  const storage = join(profile, 'Default/Local Storage/leveldb');
  const file = join(storage, '000003.log');
  const store = (text: string) => {
    mkdirSync(storage, { recursive: true });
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
  writeFileSync(folder, 'nothing can be written below this');
  restorePageStorage(profile);

  rmSync(folder);
  store(second);
  keepPageStorage(profile);
  restorePageStorage(profile);
  expect(read()).toBe(first);
  store(second);
  restorePageStorage(profile);
  expect(read()).toBe(second);
});
