import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterAll, beforeAll, expect, test } from 'vitest';

import { readPageFile } from './pageFiles';

let root = '';
beforeAll(() => {
  root = mkdtempSync(join(tmpdir(), 'page-files-'));
  mkdirSync(join(root, 'page/a b'), { recursive: true });
  writeFileSync(join(root, 'page/index.html'), 'start');
  writeFileSync(join(root, 'page/a b/tone.mp3'), 'tone');
  writeFileSync(join(root, 'page-secret.txt'), 'secret');
});
afterAll(() => rmSync(root, { recursive: true }));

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
  const response = await readPageFile(join(root, 'page'), `https://client.pelora${path}`);
  expect([response.status, response.body.toString(), response.headers['Content-Type']]).toEqual([status, body, type]);
});
