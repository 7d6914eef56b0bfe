/*
 * Runs the migration against the browser's own localStorage filled to its quota, where a snapshot
 * can be written under its new key only after the old entry has gone.
 */
import { beforeEach, expect, test } from 'vitest';

import { migrateLegacyCacheVersion } from './migrateLegacyCacheVersion';
import { STORED_VERSION_13 } from './storedVersion13';

beforeEach(() => localStorage.clear());

/** Leaves no room for another character. */
function fillStorage() {
  // Numbers the keys so that each write adds an entry instead of replacing one.
  let entries = 0;
  const writeUntilFull = (write: () => void) => {
    try {
      while (true) write();
    } catch {
      // Full, for entries of this size.
    }
  };
  // Each smaller size fills the gap the larger one left, down to less than one 32-character entry.
  for (const size of [2 ** 20, 2 ** 15, 2 ** 10, 2 ** 5])
    writeUntilFull(() => localStorage.setItem(`filler ${entries++}`, 'x'.repeat(size)));
  let rest = '';
  // Lengthens one entry by a character at a time until not even that fits.
  writeUntilFull(() => localStorage.setItem('f', (rest += 'x')));
}

test('all settings fit into a full storage of the next version', () => {
  for (const [key, text] of Object.entries(STORED_VERSION_13)) localStorage.setItem(key, text);
  fillStorage();
  expect(() => localStorage.setItem('more', '')).toThrow('quota');
  migrateLegacyCacheVersion();
  expect(localStorage.getItem('14:userConnectionSettingsStore')).toBe(
    STORED_VERSION_13['13:userConnectionSettingsStore'],
  );
  expect(localStorage.getItem('14:appSettingsStore')).toContain('"pictureInPictureMode":"always"');
  expect([localStorage.getItem('cacheVersion'), localStorage.getItem('lang')]).toEqual(['"14"', 'de']);
  // The hook clears only ahead of a test, so the full storage would outlast the last one.
  localStorage.clear();
});
