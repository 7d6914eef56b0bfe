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
