/*
 * Runs a second vitest as a process of its own, on a small file in a temporary folder, and reads
 * the reporter's lines from its output.
 */
import { execFile } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';

import { expect, onTestFinished, test } from 'vitest';

test('a test that needed its second try is named with what went wrong, and no other', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tries-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  // The counter outlives the first try, since a retry does not load the file again: at 1 the test
  // throws, at 2 it passes.
  const tests = `let tries = 0;
    test('steady', () => {});
    test('shaky', () => { if (++tries === 1) throw new Error('too early'); });`;
  writeFileSync(join(folder, 'some.test.js'), tests);
  // The paths are made absolute because the child works in the temporary folder.
  const options = ['--globals', '--retry=1', `--reporter=${resolve('scripts/secondTries.mjs')}`];
  const { stdout } = await promisify(execFile)(resolve('node_modules/.bin/vitest'), ['run', ...options], {
    cwd: folder,
  });
  expect(stdout).toContain('some.test.js > shaky\n    too early');
  expect(stdout).not.toContain('steady');
});
