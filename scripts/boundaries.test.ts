/*
 * Runs `findBreaches` on small repositories written to disk. Each case has a name, a map from
 * paths to file texts, and a piece of the one sentence expected, or undefined where nothing may be
 * found. `breachesOf` writes the map into a new temporary folder and returns the sentences. The
 * first table tries the rules among packages, the second those among the folders of app/src.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

import { afterEach, expect, test } from 'vitest';

import { findBreaches } from './boundaries.mjs';

const folders: string[] = [];
afterEach(() => {
  // `splice(0)` empties the list while handing it over. Otherwise the next test would try to
  // delete the same folder again, and `rmSync` throws on a missing one without `force`.
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

function breachesOf(files: Record<string, string>): string[] {
  const root = mkdtempSync(join(tmpdir(), 'boundaries-'));
  folders.push(root);
  // `findBreaches` reads the root's package.json every time, so an empty one is put there unless
  // the case brings its own.
  for (const [path, text] of Object.entries({ 'package.json': '{}', ...files })) {
    mkdirSync(dirname(join(root, path)), { recursive: true });
    writeFileSync(join(root, path), text);
  }
  return findBreaches(root);
}

/**
 * `exports` is a string, so the bare name is the only door: `a` is allowed, `a/src/inner` is not.
 */
const manifest = (name: string, ...dependencies: string[]) =>
  JSON.stringify({
    name,
    exports: './src/index.ts',
    dependencies: Object.fromEntries(dependencies.map((d) => [d, '*'])),
  });

test.each([
  ['a declared import', { 'b/package.json': manifest('b', 'a'), 'b/src/x.ts': "import 'a';" }, undefined],
  ['an undeclared import', { 'b/package.json': manifest('b'), 'b/src/x.ts': "import 'a';" }, "b doesn't declare"],
  [
    'an import past the front door',
    { 'b/package.json': manifest('b', 'a'), 'b/src/x.ts': "import { x } from 'a/src/inner';" },
    'past the front door of a',
  ],
  [
    'a relative import of another package',
    { 'b/package.json': manifest('b', 'a'), 'b/src/x.ts': "import '../../a/src/index';" },
    'reaches past its own package',
  ],
  ['a circle', { 'a/package.json': manifest('a', 'b'), 'b/package.json': manifest('b', 'a') }, 'circle: a > b > a'],
])('%s', (_name, files, breach) => {
  // Package `a` exists in each case. The circle replaces its manifest with one that depends on
  // `b`, because `files` is spread last.
  const found = breachesOf({ 'a/package.json': manifest('a'), ...files });
  // Compares the whole list, so a second, unexpected breach fails the case as well.
  expect(found).toEqual(breach === undefined ? [] : [expect.stringContaining(breach)]);
});

test.each([
  ['an earlier folder, through its door', { 'home/x.ts': "import { b } from '../layout';" }, undefined],
  ['a late view', { 'home/x.ts': "const load = () => import('../layout/late');" }, undefined],
  ['a late view, at once', { 'home/x.ts': "import { B } from '../layout/late';" }, 'home/x.ts enters layout past'],
  ['a type past the door', { 'home/x.ts': "export type { B } from '../layout/b';" }, 'home/x.ts enters layout past'],
  ['a later folder', { 'layout/x.ts': "import {\n  a,\n} from '../home';" }, 'home, which comes after layout: ../home'],
  ["a later folder's type", { 'layout/x.ts': "import type { A } from '../home';" }, 'layout/x.ts imports home'],
  ['a type in place', { 'layout/x.ts': "type A = import('../home').A;" }, 'layout/x.ts imports home'],
  ['a later folder, in a test', { 'layout/x.test.ts': "import '../home';" }, undefined],
  ['the root, in a test', { 'layout/x.test.ts': "import '../root';" }, 'layout/x.test.ts imports root'],
  ['the root, by the application', { 'application/x.ts': "import { x } from '../root';" }, undefined],
  ['testing, by a test', { 'home/x.page.test.tsx': "import { x } from '../testing';" }, undefined],
  ['testing, by a screen', { 'home/x.tsx': "import { x } from '../testing';" }, 'home/x.tsx imports testing'],
  ['from a folder without a place', { 'new/x.ts': "import '../home';", 'new/y.ts': '' }, 'add it to ORDER'],
])('among the folders of the page, importing %s', (_name, files, breach) => {
  // No package below the root is written here, so the package rules have nothing to check and what
  // is found comes from the folder rules.
  const found = breachesOf(Object.fromEntries(Object.entries(files).map(([path, text]) => [`app/src/${path}`, text])));
  expect(found).toEqual(breach === undefined ? [] : [expect.stringContaining(breach)]);
});
