import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

import { afterEach, expect, test } from 'vitest';

import { findBreaches } from './boundaries.mjs';

const folders: string[] = [];
afterEach(() => {
  for (const folder of folders.splice(0)) rmSync(folder, { recursive: true });
});

function breachesOf(files: Record<string, string>): string[] {
  const root = mkdtempSync(join(tmpdir(), 'boundaries-'));
  folders.push(root);
  for (const [path, text] of Object.entries({ 'package.json': '{}', ...files })) {
    mkdirSync(dirname(join(root, path)), { recursive: true });
    writeFileSync(join(root, path), text);
  }
  return findBreaches(root);
}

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
  const found = breachesOf({ 'a/package.json': manifest('a'), ...files });
  expect(found).toEqual(breach === undefined ? [] : [expect.stringContaining(breach)]);
});

test.each([
  ['a feature, through its door', { 'a/x.ts': "import { b } from '../b';" }, undefined],
  ['a late view', { 'a/x.ts': "const load = () => import('../b/late');" }, undefined],
  ['a late view, at once', { 'a/x.ts': "import { B } from '../b/late';" }, 'a/x.ts enters b past its index.ts'],
  ['a type past the door', { 'a/x.ts': "export type { B } from '../b/inner';" }, 'a/x.ts enters b past its index.ts'],
  ['the root, by a feature', { 'a/x.ts': "import type { Root } from '../root';" }, 'a/x.ts imports the root'],
  ['the root, by the application', { 'application/x.ts': "import { x } from '../root';" }, undefined],
  ['testing, by a test', { 'a/x.page.test.tsx': "import { x } from '../testing';" }, undefined],
  ['testing, by a screen', { 'a/x.tsx': "import { x } from '../testing';" }, 'a/x.tsx imports testing'],
  ['a feature, by the ground', { 'shared/x.ts': "import {\n  a,\n} from '../a';" }, 'shared/x.ts is ground'],
  ["a feature's type, by the ground", { 'shared/x.ts': "import type { A } from '../a';" }, undefined],
  ['each other', { 'a/x.ts': "import '../b';", 'b/x.ts': "import '../a';" }, 'b/x.ts closes a circle: a > b > a'],
  ['each other, in a test', { 'a/x.ts': "import '../b';", 'b/x.test.ts': "import '../a';" }, undefined],
])('among the folders of the page, importing %s', (_name, files, breach) => {
  const found = breachesOf(Object.fromEntries(Object.entries(files).map(([path, text]) => [`app/src/${path}`, text])));
  expect(found).toEqual(breach === undefined ? [] : [expect.stringContaining(breach)]);
});
