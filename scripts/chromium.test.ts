import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, test } from 'vitest';

import { findChromium } from './chromium.mjs';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'chromium-'));
  for (const name of ['chromium', 'my-browser', 'notes']) writeFileSync(join(folder, name), '');
  for (const name of ['chromium', 'my-browser']) chmodSync(join(folder, name), 0o700);
});
afterAll(() => rmSync(folder, { recursive: true }));

test.each([
  ['no setting', undefined, 'chromium'],
  ['a name on PATH', () => 'my-browser', 'my-browser'],
  ['a path', () => join(folder, 'my-browser'), 'my-browser'],
  ['a path where nothing is', () => join(folder, 'missing'), undefined],
  ['a file that is no program', () => join(folder, 'notes'), undefined],
])('with %s', (_name, setting, found) => {
  const environment = { PATH: `/nowhere:${folder}`, PELORA_CHROMIUM: setting?.() };
  expect(findChromium(environment)).toBe(found && join(folder, found));
});
