import { beforeEach, expect, test } from 'vitest';

import { migrateLegacyCacheVersion } from './migrateLegacyCacheVersion';
import { STORED_VERSION_13 } from './storedVersion13';

beforeEach(() => localStorage.clear());

/** Leaves no room for another character. */
function fillStorage() {
  let text = 'x'.repeat(2 ** 24);
  for (let filler = ''; text;) {
    try {
      localStorage.setItem('filler', filler + text);
      filler += text;
    } catch {
      text = text.slice(text.length / 2 < 1 ? 1 : text.length / 2);
    }
  }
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
  localStorage.clear();
});
