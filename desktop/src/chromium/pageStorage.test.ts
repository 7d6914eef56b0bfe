import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { expect, onTestFinished, test } from 'vitest';

import { keepPageStorage, restorePageStorage } from './pageStorage';

test('what pages have stored comes back when the browser has thrown it away, and only then', () => {
  const profile = mkdtempSync(join(tmpdir(), 'profile-'));
  onTestFinished(() => rmSync(profile, { recursive: true }));
  const storage = join(profile, 'Default/Local Storage/leveldb');
  const file = join(storage, '000003.log');
  const [first, second, empty] = ['1'.repeat(5000), '2'.repeat(5000), 'VERSION 1'];
  mkdirSync(storage, { recursive: true });

  writeFileSync(file, first);
  keepPageStorage(profile);
  writeFileSync(file, second);
  restorePageStorage(profile);
  expect(readFileSync(file, 'utf8')).toBe(second);

  writeFileSync(file, empty);
  keepPageStorage(profile);
  restorePageStorage(profile);
  expect(readFileSync(file, 'utf8')).toBe(first);
});
