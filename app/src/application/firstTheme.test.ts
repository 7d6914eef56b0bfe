/*
 * Takes the inline script out of `index.html` and runs it in a context that has only a storage and
 * a root element, to see which theme it sets. Each case gives the stored entries and the theme
 * expected.
 */
import { readFileSync } from 'node:fs';
import { runInNewContext } from 'node:vm';

import { expect, test } from 'vitest';

const page = readFileSync(new URL('../../index.html', import.meta.url), 'utf8');
/**
 * Without a match the script is empty and sets no theme, so each case fails.
 */
const [, script = ''] = /<script>(.*?)<\/script>/s.exec(page) ?? [];

test.each([
  ['dark', {}],
  ['light', { '14:appSettingsStore': '{"themeMode":"light"}' }],
  ['dark', { '14:appSettingsStore': '{"themeMode":"blue"}', interfaceTheme: 'light' }],
  ['system', { cacheVersion: '13', '13:appSettingsStore': '{"themeMode":"system"}' }],
  ['light', { '14:appSettingsStore': '{}', interfaceTheme: 'light' }],
  ['dark', { '14:appSettingsStore': '{"themeMode', interfaceTheme: 'light' }],
  ['dark', undefined],
])('the first frame is %s with %j stored', (theme, stored?: Record<string, string>) => {
  const dataset: { theme?: string } = {};
  // In the last case there is no storage at all, and a call of `getItem` would throw.
  const localStorage = stored && { getItem: (key: string) => stored[key] ?? null };
  runInNewContext(script, { localStorage, document: { documentElement: { dataset } } });
  expect(dataset.theme).toBe(theme);
});
