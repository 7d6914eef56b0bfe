/*
 * Checks snapshots through the page's own `localStorage` and address, which the tests share.
 * Storage is therefore emptied before each test, and the address that was read at the start is put
 * back after it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';

import {
  createCacheKeyBuilder,
  createSnapshotReader,
  createSnapshotWriter,
  moveStoredSnapshots,
  readStoredSnapshotWithUrl,
} from './index';

const address = window.location.href;
beforeEach(() => localStorage.clear());
afterEach(() => window.history.replaceState(null, '', address));

test('stored snapshots move to the next version', () => {
  createSnapshotWriter(createCacheKeyBuilder(13))({ storeName: 'appSettingsStore', state: { themeMode: 'dark' } });
  localStorage.setItem('13:broken', '{');
  // An absent entry and invalid JSON both read as `undefined` and are skipped, so the loop still
  // reaches the third name, and the broken entry stays under version 13.
  moveStoredSnapshots(['missing', 'broken', 'appSettingsStore'], 13, 14);

  expect(new Map(Object.entries(localStorage))).toEqual(
    new Map([
      ['14:appSettingsStore', '{"themeMode":"dark"}'],
      ['13:broken', '{'],
    ]),
  );
  expect(createSnapshotReader(createCacheKeyBuilder(14))({ storeName: 'appSettingsStore' })).toEqual({
    themeMode: 'dark',
  });
});

test('what the address says goes over the stored snapshot', () => {
  localStorage.setItem('settings', '{"isMuted":true,"isAuto":true,"room":"1","name":"Ann"}');
  // "no" becomes false, which still replaces the stored true, because only null, undefined and
  // empty text are filtered out. So `name=` leaves "Ann" in place.
  window.history.replaceState(null, '', '?isMuted=no&room=7&name=');
  const getParameters = [
    { name: 'isMuted', type: 'boolean' },
    { name: 'isAuto', type: 'boolean' },
    { name: 'room', parser: Number },
    { name: 'name' },
  ] as const;
  expect(readStoredSnapshotWithUrl({ storeName: 'settings', getParameters })).toEqual({
    isMuted: false,
    isAuto: true,
    room: 7,
    name: 'Ann',
  });
  // With nothing stored, only the address fills the object. Without descriptions the missing entry
  // itself comes back, not an empty object.
  expect(readStoredSnapshotWithUrl({ storeName: 'none', getParameters })).toEqual({ isMuted: false, room: 7 });
  expect(readStoredSnapshotWithUrl({ storeName: 'none' })).toBeUndefined();
});
