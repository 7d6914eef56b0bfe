/*
 * Checks which source of a setting wins, the page's address, the build or localStorage, and how
 * texts become numbers and switches.
 */
import { afterEach, expect, test } from 'vitest';

import { createBuildConfiguration, getServerAddress } from './buildConfiguration';

afterEach(() => localStorage.clear());

test('the build speaks before the page’s address, and a tester before both', () => {
  expect(getServerAddress(createBuildConfiguration())).toBe(location.host);
  // The blank port still replaces the page's own, because only undefined values are skipped, so
  // the address ends without a colon.
  const values = { VITE_SERVER_HOST: 'conf.example', VITE_LOCAL_PORT: '', VITE_LOCALE: 'en', VITE_DEBUG: 'false' };
  localStorage.setItem('LOCALE', '');
  localStorage.setItem('DEBUG', 'true');
  const configuration = createBuildConfiguration(values);
  expect(getServerAddress(configuration)).toBe('conf.example');
  expect(configuration).toMatchObject({ LOCALE: '', DEBUG: true });
});

// Number ignores outer spaces and turns a blank text into 0, while "200 ms" gives NaN and the key
// is left out.
test.each([
  ['200', 200],
  [' 15 ', 15],
  ['', 0],
  ['200 ms', undefined],
])('a time of "%s"', (text, time) => {
  // Only the text "true" turns a switch on, so "1" reads as false.
  const values = { VITE_WAIT_DEBOUNCE_SYNC_CHANNELS: text, VITE_PREVIEW_VERSION: '1' };
  const { WAIT_DEBOUNCE_SYNC_CHANNELS, PREVIEW_VERSION } = createBuildConfiguration(values);
  expect([WAIT_DEBOUNCE_SYNC_CHANNELS, PREVIEW_VERSION]).toEqual([time, false]);
});
