/*
 * Checks the fallback of the cause lookup, the version text, and which console stream and name the
 * logger's channels use.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { causeOfStatusCode } from './constants';
import { C, debug, version } from './index';
import { Logger } from './logger';

// The debug switch is shared by the module, so it has to be turned off again after a test that
// enables it.
afterEach(() => {
  debug.disable();
  vi.restoreAllMocks();
});

// 487 is in no list and gets the general cause. A null is looked up as 0, which no list holds
// either.
test.each([
  [486, 'Busy'],
  [603, 'Rejected'],
  [408, 'Unavailable'],
  [407, 'Authentication Error'],
  [487, 'SIP Failure Code'],
  [null, 'SIP Failure Code'],
])('an answer %j means "%s"', (code, cause) => {
  expect(causeOfStatusCode(code)).toBe(cause);
});

test('the user agent names itself with its version', () => {
  expect([C.USER_AGENT, version]).toEqual(['Telvon 8.0.6', '8.0.6']);
});

test('each channel has its name and its stream, and is silent until switched on', () => {
  const written: string[] = [];
  for (const stream of ['info', 'warn', 'error'] as const) {
    // Keeps just the channel name, whatever else the logger puts on the line.
    vi.spyOn(console, stream).mockImplementation((line: string) =>
      written.push(`${stream} ${/Telvon\S*/.exec(line)?.[0]}`),
    );
  }
  const write = () => {
    for (const logger of [new Logger(), new Logger('UA')]) {
      for (const channel of [logger.debug, logger.warn, logger.error]) channel('text %s', 1);
    }
  };
  write();
  expect(written).toEqual([]);
  debug.enable('Telvon*');
  write();
  expect(written).toEqual([
    'info Telvon',
    'warn Telvon:WARN',
    'error Telvon:ERROR',
    'info Telvon:UA',
    'warn Telvon:WARN:UA',
    'error Telvon:ERROR:UA',
  ]);
});
