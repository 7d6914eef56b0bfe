/*
 * Runs the rules over tables of values that must pass and values that must fail. A rule passes a
 * value by returning `undefined` and refuses it by returning its code, so one helper serves nearly
 * all of them. The rule for disabled fields depends on state and has a test of its own.
 */
import { describe, expect, test } from 'vitest';

import {
  createMaxLengthRule,
  createMinLengthRule,
  createMinValueRule,
  emailRule,
  httpUrlRule,
  requiredFieldRule,
  resolveDisabledRules,
  urlRule,
} from './index';

/**
 * Registers one test per value, so it has to be called while tests are being collected, as in the
 * `describe` callbacks below. The parameter type `never` lets rules for different value types in.
 */
function table(rule: (value: never) => string | undefined, code: string, cases: { good: unknown[]; bad: unknown[] }) {
  test.each(cases.good)('takes %j', (value) => expect(rule(value as never)).toBeUndefined());
  test.each(cases.bad)('refuses %j', (value) => expect(rule(value as never)).toBe(code));
}

describe('a required field', () =>
  table(requiredFieldRule, 'FIELD_IS_REQUIRED', { good: ['a', 0, false], bad: ['', '  ', null, undefined] }));

// The long rows stand on the limits: 64 characters before the @ pass and 65 don't; 2 + 248 + 4 =
// 254 characters in all pass and 255 don't. A line end at the close fails because `$` without the
// `m` flag matches only at the very end.
describe('an e-mail address', () =>
  table(emailRule, 'EMAIL_IS_NOT_VALID', {
    good: [
      '',
      undefined,
      'ann_b%c+d.e-f@mail-1.example.org',
      'анна@пример.рф',
      `${'a'.repeat(64)}@example.org`,
      `a@${'b'.repeat(248)}.org`,
    ],
    bad: [
      '  ',
      'ann@example',
      'ann@example.o',
      'ann@example.or1',
      'ann@home@example.org',
      'ann lee@example.org',
      'ann@example.org\n',
      '@example.org',
      `${'a'.repeat(65)}@example.org`,
      `a@${'b'.repeat(249)}.org`,
    ],
  }));

// A path is expected to pass after `localhost` with a port, but not after `localhost` alone or a
// domain name. Port 65536 is one above the highest there is, and the last row is 126 × 2 + 3 = 255
// characters long.
describe('a server address', () =>
  table(urlRule, 'URL_NOT_VALID', {
    good: [
      'conf.example.org',
      'HTTPS://conf.example.org:8443',
      'http://my_host-1.example.org',
      '10.0.0.1:5060',
      '010.001.0.255',
      'localhost',
      'localhost:8080/some-path/?a=b#c',
    ],
    bad: [
      '',
      undefined,
      'conf.example.org/',
      'conf.example.org/room',
      'ftp://conf.example.org',
      '-conf.example.org',
      'conf-.example.org',
      'conf',
      'localhost/room1',
      '10.0.0.256',
      '10.0.0',
      'conf.example.org:65536',
      'ann@conf.example.org',
      `${'a.'.repeat(126)}org`,
    ],
  }));

// Unlike the server address above, this one needs its scheme, and only http and https are taken.
describe('a web address', () =>
  table(httpUrlRule, 'URL_NOT_VALID', {
    good: ['https://conf.example.org/room/1?pin=2', 'http://localhost'],
    bad: ['', undefined, 'conf.example.org', 'ftp://conf.example.org', 'javascript:alert(1)'],
  }));

describe('at most 3 characters', () =>
  table(createMaxLengthRule({ maxLength: 3, errorText: 'LONG' }), 'LONG', {
    good: ['', null, 'abc'],
    bad: ['abcd'],
  }));

describe('at least 1 character', () =>
  table(createMinLengthRule({ minLength: 1, errorText: 'SHORT' }), 'SHORT', { good: ['a'], bad: ['', undefined] }));

// "0" lies on the limit and passes; the minimum itself is allowed.
describe('at least 0', () =>
  table(createMinValueRule({ minValue: 0, errorText: 'LOW' }), 'LOW', {
    good: ['0', '60', 5],
    bad: ['-1', 'abc', '', ' ', null],
  }));

test('a field that does not apply has the one rule that disables it', () => {
  const getRules = resolveDisabledRules((state: { isOn: boolean }) => state.isOn);
  expect(getRules({ isOn: true })).toEqual([]);
  // The rule ignores the value and the state it is given: the choice was already made by
  // `getRules`.
  expect(getRules({ isOn: false }).map((rule) => rule('any', { isOn: false }))).toEqual(['DISABLED']);
});
