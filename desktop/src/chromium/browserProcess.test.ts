/*
 * Tests how a browser process is started, tells why it failed and is ended, with sh or a missing
 * program in Chromium's place. The first tests spawn real processes, while the last hands
 * endBrowser a plain object that only records the steps. Timers are faked before each test.
 */
import { deferred } from '@pelora/utils';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { endBrowser, startBrowser } from './browserProcess';
import { BrowserEndedError } from './devToolsPipe';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a browser that is killed takes its helpers along', async () => {
  const onFailure = vi.fn();
  const browser = startBrowser('sh', ['-c', 'sleep 600 & kill -9 $$'], onFailure);
  // The helper holds the pipe open as long as it lives.
  await expect(browser.pipe.send('Browser.getVersion')).rejects.toThrow(BrowserEndedError);
  await browser.ended;
  expect(onFailure).toHaveBeenCalledOnce();
});

test.each([
  ['a program that fails', ['sh', ['-c', 'echo no display >&2; exit 1']], 'no display'],
  ['a program that is not there', ['/nowhere/chromium', []], 'spawn /nowhere/chromium ENOENT'],
] as const)('%s says why', async (_name, [program, parameters], reason) => {
  // readLastWords waits for setImmediate, which fake timers hold back, so it would never resolve.
  vi.useRealTimers();
  const browser = startBrowser(program, [...parameters], vi.fn());
  await browser.ended;
  expect(await browser.readLastWords()).toBe(reason);
});

test.each([
  ['close', ['close']],
  ['SIGTERM', ['close', 'SIGTERM']],
  ['SIGKILL', ['close', 'SIGTERM', 'SIGKILL']],
])('a browser that only heeds %s is asked gently first', async (heeded, expected) => {
  const ended = deferred();
  const steps: string[] = [];
  const take = (step: string) => {
    steps.push(step);
    if (step === heeded) ended.resolve();
  };
  const done = endBrowser({ pid: 1, ended: ended.promise, kill: take }, async () => take('close'));
  // Runs out each wait of PATIENCE: a browser that heeds only SIGKILL takes two of them, 10 s of
  // faked time.
  await vi.runAllTimersAsync();
  await done;
  expect(steps).toEqual(expected);
});
