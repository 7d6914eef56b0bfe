/*
 * Writes real log files in a temporary folder to check the form of a line and the moment when the
 * full file moves aside. The clock stands still, so line lengths can be reckoned exactly.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { afterEach, beforeEach, expect, test } from 'vitest';

import { LogFile, MAIN_LOG, MAIN_OLD_LOG } from './logFile';
import { createShellLog } from './shellLog';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'log-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const read = (name: string) => readFileSync(join(folder, name), 'utf8');
const now = () => new Date(0);

test('a line tells when, how bad, which version and which part', () => {
  // Passing undefined keeps the default limit while still replacing the clock.
  const log = createShellLog('1.2.3', new LogFile(folder, undefined, now));
  log.debug('nothing to see');
  log.warn('lost');
  log.scope('stats').info('back');
  expect(read(MAIN_LOG)).toBe(
    '[1970-01-01T00:00:00.000Z] [warn] 1.2.3, lost\n[1970-01-01T00:00:00.000Z] [info] (1.2.3, stats) back\n',
  );
});

test('the file moves aside before it outgrows the limit, also when an earlier run had filled it', () => {
  // The first line takes 65 bytes and the second 41, together more than 80, so the first moves
  // aside. The third, again 65, moves the second over it.
  const limit = 80;
  new LogFile(folder, limit, now).write('info', 'first '.repeat(5));
  const later = new LogFile(folder, limit, now);
  later.write('info', 'second');
  later.write('info', 'third '.repeat(5));
  expect(read(MAIN_OLD_LOG)).toContain('second');
  expect(read(MAIN_OLD_LOG)).not.toContain('first');
  expect(read(MAIN_LOG)).toContain('third');
});

test('of two clients that write the same file, only one moves it aside', () => {
  // The long line takes 131 bytes, so the second client's 49 make it move the file. The first
  // still counts 131, but reads the size again before moving anything, finds 49 and appends its
  // 45.
  const running = new LogFile(folder, 150, now);
  running.write('info', 'a long past '.repeat(8));
  new LogFile(folder, 150, now).write('info', 'a second start');
  running.write('info', 'running on');
  expect(read(MAIN_OLD_LOG)).toContain('a long past');
  expect(read(MAIN_LOG)).toContain('running on');
});
