/*
 * Serves small folders through `PageFiles` and compares status, body and content type. The address
 * table shares one instance, opened before its cases and closed after them. The last test opens a
 * folder of its own and replaces it on disk between two rounds of reads.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';

import { PageFiles } from './pageFiles';

let root = '';
let files: PageFiles;
beforeAll(() => {
  root = mkdtempSync(join(tmpdir(), 'page-files-'));
  mkdirSync(join(root, 'page/a b'), { recursive: true });
  writeFileSync(join(root, 'page/index.html'), 'start');
  writeFileSync(join(root, 'page/a b/tone.mp3'), 'tone');
  // Its path begins with the served folder's path, so a plain prefix comparison would let it
  // through.
  writeFileSync(join(root, 'page-secret.txt'), 'secret');
  files = new PageFiles(join(root, 'page'));
  files.open();
});
afterAll(() => {
  files.close();
  rmSync(root, { recursive: true });
});

// Only regular files found by `open` have a key, so the folder `/a%20b` gives 404. `%2e%2e` is
// resolved by the URL parser, while `..%2f` survives it and decodes to a path that is no key. A
// lone `%` cannot be decoded and ends as 404 too.
test.each([
  ['/', 200, 'start', 'text/html; charset=utf-8'],
  ['/index.html?isRunnedAuto=1#x', 200, 'start', 'text/html; charset=utf-8'],
  ['/a%20b/tone.mp3', 200, 'tone', 'audio/mpeg'],
  ['/missing.js', 404, 'Not found', 'text/plain'],
  ['/a%20b', 404, 'Not found', 'text/plain'],
  ['/..%2fpage-secret.txt', 404, 'Not found', 'text/plain'],
  ['/%2e%2e/page-secret.txt', 404, 'Not found', 'text/plain'],
  ['/..%2f..%2f..%2f..%2fetc/passwd', 404, 'Not found', 'text/plain'],
  ['/%', 404, 'Not found', 'text/plain'],
])('%s', async (path, status, body, type) => {
  const response = await files.read(`https://client.pelora${path}`);
  expect([response.status, response.body.toString(), response.headers['Content-Type']]).toEqual([status, body, type]);
});

test('a page keeps its version, as often as it is loaded, when a newer one takes the place of its files', async () => {
  const folder = mkdtempSync(join(root, 'built-'));
  writeFileSync(join(folder, 'index.html'), 'old');
  writeFileSync(join(folder, 'late.js'), 'old');
  const opened = new PageFiles(folder);
  opened.open();
  onTestFinished(() => opened.close());
  const read = async () => {
    // The empty name asks for `/`, which is answered with `index.html`.
    const answers = await Promise.all(
      ['', 'late.js', 'new.js'].map((name) => opened.read(`https://client.pelora/${name}`)),
    );
    return answers.map(({ body }) => body.toString());
  };
  expect(await read()).toEqual(['old', 'old', 'Not found']);
  // The descriptors opened earlier still reach the old content after the names are gone. `new.js`
  // stays unknown because the folder is listed only in `open`.
  rmSync(folder, { recursive: true });
  mkdirSync(folder);
  for (const name of ['index.html', 'new.js']) writeFileSync(join(folder, name), 'new');
  expect(await read()).toEqual(['old', 'old', 'Not found']);
});
