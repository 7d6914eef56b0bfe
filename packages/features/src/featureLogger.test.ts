/*
 * Checks that feature loggers and the sanitizer beneath them let no secret through. One test
 * follows a line from an extended logger to the console; the others call the sanitizer directly
 * with nested, cyclic and unreadable values.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { disableDebugChannels, enableDebugChannels } from './debugChannel';
import { createFeatureLogger } from './featureLogger';
import { sanitizeLogArguments, sanitizeLogValue } from './sanitizeLogValue';

afterEach(() => {
  disableDebugChannels();
  vi.restoreAllMocks();
});

test('a feature logger and its children write no secret', () => {
  const info = vi.spyOn(console, 'info').mockReturnValue();
  // Extending a sanitizing logger must give another sanitizing one, here with "/" in place of the
  // default colon.
  const logger = createFeatureLogger('chat').extend('send', '/');
  logger('off');
  enableDebugChannels('@pelora/features:*');
  expect([logger.namespace, logger.enabled]).toEqual(['@pelora/features:chat/send', true]);
  // The message stays because it comes first, and the object's fields are judged by their keys.
  // The last text has no key, so it is redacted.
  logger('message %o', { text: 'hello', accessToken: 'abc' }, 'a bare text');
  const line = info.mock.calls.flat().join(' ');
  expect(line).toContain("message { text: 'hello', accessToken: '[REDACTED]' }");
  expect(line).toContain('[REDACTED]');
  expect(line).not.toMatch(/abc|bare|off/);
});

class Account {
  password = 'abc';
}
const circular: Record<string, unknown> = { name: 'ann' };
circular['self'] = circular;
/**
 * Stands twice side by side in a row below. Only an object inside itself counts as a cycle, so
 * both copies are kept.
 */
const shared = { name: 'ann' };

// In the depth row, the value of `e` lies five levels below the root and is truncated, while `f`
// on the same level is a number and stays.
test.each([
  ['secret keys', { Authorization: 1, 'Set-Cookie': [] }, { Authorization: '[REDACTED]', 'Set-Cookie': '[REDACTED]' }],
  [
    'a failed request, and a record of the directory system',
    [{ options: { method: 'POST', body: '{"password":"abc"}' } }, { pswd: 'abc' }],
    [{ options: { method: 'POST', body: '[REDACTED]' } }, { pswd: '[REDACTED]' }],
  ],
  ['a text by its key', { name: 'ann', names: ['ann'] }, { name: 'ann', names: ['ann'] }],
  ['a bare text', ['ann', 4, null], ['[REDACTED]', 4, null]],
  ['an error', new TypeError('token abc'), { message: '[REDACTED]', name: 'TypeError' }],
  ['other objects', { account: new Account(), run: () => 1 }, { account: '[Account]', run: '[function]' }],
  ['a cycle, but no repetition', [circular, shared, shared], [{ name: 'ann', self: '[CIRCULAR]' }, shared, shared]],
  ['depth', { a: { b: { c: { d: { e: {}, f: 6 } } } } }, { a: { b: { c: { d: { e: '[TRUNCATED]', f: 6 } } } } }],
])('sanitizing: %s', (_name, value, expected) => {
  expect(sanitizeLogValue(value)).toEqual(expected);
});

test('a value that cannot be read is replaced, and the others are still logged', () => {
  const broken = {
    get name(): string {
      throw new Error('The model is dead');
    },
  };
  // Array items are sanitized one by one, so the 4 beside the broken object survives.
  expect(sanitizeLogArguments(['message', broken, [broken, 4]])).toEqual([
    'message',
    '[UNAVAILABLE]',
    ['[UNAVAILABLE]', 4],
  ]);
});
