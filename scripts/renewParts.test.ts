/*
 * Runs whole builds against a real temporary folder and compares what lies there before and after.
 * Every test starts from the same four old files, and its build writes into the draft folder that
 * it is given. Drafts lie within the tested folder itself, so whatever is left of one shows up in
 * the comparison.
 */
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

import { beforeEach, expect, onTestFinished, test } from 'vitest';

import { renewParts } from './renewParts.mjs';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'parts-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // For the first test, `shell/icons` is a file where the build makes a folder, and
  // `shell/late.mjs` is a file that the build no longer makes: the one must give way, the other
  // must go.
  write(folder, { 'shell/main.mjs': 'old', 'shell/late.mjs': 'old', 'shell/icons': 'old', 'web/index.html': 'old' });
});

function write(place: string, files: Record<string, string>) {
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(dirname(join(place, name)), { recursive: true });
    writeFileSync(join(place, name), text);
  }
}

/**
 * Empty folders do not appear here, so an abandoned draft without files shows only in a listing of
 * the folder.
 */
const read = () =>
  Object.fromEntries(
    readdirSync(folder, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => join(parentPath, name))
      .map((path) => [path.slice(folder.length + 1), readFileSync(path, 'utf8')]),
  );

test('what was built takes its place, and everything else stays', async () => {
  const shell = statSync(join(folder, 'shell')).ino;
  await renewParts(folder, (draft) => [
    Promise.resolve().then(() => write(draft, { 'shell/main.mjs': 'new', 'shell/icons/icon.png': 'new' })),
    Promise.resolve().then(() => write(draft, { 'list.json': 'new' })),
  ]);
  expect(read()).toEqual({
    'shell/main.mjs': 'new',
    'shell/icons/icon.png': 'new',
    'list.json': 'new',
    'web/index.html': 'old',
  });
  // The same inode means that the folder was kept and its contents exchanged.
  expect(statSync(join(folder, 'shell')).ino).toBe(shell);
});

test('a build that fails changes nothing, however long its other steps go on', async () => {
  const before = read();
  // The first step fails at once and the second writes later. The draft must outlast both, or the
  // late write would make it again after its removal.
  const building = renewParts(folder, (draft) => [
    Promise.reject(new Error('A mistake')),
    new Promise(setImmediate).then(() => write(draft, { 'shell/main.mjs': 'new' })),
  ]);
  await expect(building).rejects.toThrow('A mistake');
  expect(read()).toEqual(before);
  expect(readdirSync(folder)).toEqual(['shell', 'web']);
});

test('what a build that was broken off has left goes with the next one, but not what another still makes', async () => {
  const ended = 2 ** 30; // no process has such a number
  write(folder, { [`draft-${ended}-a/x`]: '', [`draft-${process.pid}-b/x`]: '' });
  // The draft with this process's number counts as under way, because this process runs.
  await renewParts(folder, () => []);
  expect(readdirSync(folder)).toEqual([`draft-${process.pid}-b`, 'shell', 'web']);
});
