/*
 * Runs findChromium against real files in a temporary folder and with an environment of its own,
 * so the machine's browsers and settings don't count.
 */
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, test } from 'vitest';

import { findChromium } from './chromium.mjs';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'chromium-'));
  for (const name of ['chromium', 'my-browser', 'notes']) writeFileSync(join(folder, name), '');
  // "notes" gets no right to be run, so it exists and still fails the check for a program.
  for (const name of ['chromium', 'my-browser']) chmodSync(join(folder, name), 0o700);
});
afterAll(() => rmSync(folder, { recursive: true }));

// Settings are functions because this table is built before beforeAll has given `folder` its
// value.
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

test('a snap is taken only where there is nothing else, by whatever way it is started', () => {
  const snaps = join(folder, 'snap/bin');
  const ubuntu = join(folder, 'ubuntu');
  for (const place of [snaps, ubuntu]) mkdirSync(place, { recursive: true });
  writeFileSync(join(snaps, 'chromium'), '', { mode: 0o700 });
  const script = '#!/bin/sh\nexec /snap/bin/chromium "$@"\n';
  writeFileSync(join(ubuntu, 'chromium-browser'), script, { mode: 0o700 });
  // The script's path has no /snap/bin/, but its text does, so both earlier entries count as snaps
  // and the plain program in the last folder wins.
  expect(findChromium({ PATH: `${ubuntu}:${snaps}:${folder}` })).toBe(join(folder, 'chromium'));
  expect(findChromium({ PATH: `/nowhere:${snaps}` })).toBe(join(snaps, 'chromium'));
});
