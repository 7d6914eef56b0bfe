/*
 * Pins down how the plain formatter fills placeholders, which text it falls back to and when it
 * reports. `format` is tested alone with a table of cases, `formatMessage` with a small German
 * configuration and a mock that collects the reports.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { format, formatMessage } from './plainFormatter';

// Without this the `PROD` stub of the last test would stay set for whatever runs next.
afterEach(() => vi.unstubAllEnvs());

// Each row holds a title, a message, its values and the result. A name is dropped once used, so
// the second `{name}` stays. Null and undefined are filtered out beforehand, but 0 is kept and
// gives `{a}{b}0`. Dollar patterns stay literal because a callback supplies the replacement. In
// the plural form only `{# days}` matches the pattern, and no value has that name.
test.each([
  ['no values', '{name} calls', undefined, '{name} calls'],
  ['only the first of two equal placeholders', '{name} and {name}', { name: 'Ann' }, 'Ann and {name}'],
  ['unset values', '{a}{b}{c}', { a: null, b: undefined, c: 0 }, '{a}{b}0'],
  ['a name that looks like a replacement pattern', 'Call from {name}', { name: "$& $1 $'" }, "Call from $& $1 $'"],
  ['a name that looks like a placeholder', '{name}: {text}', { name: '{text}', text: 'hi' }, '{text}: hi'],
  ['plural forms', '{n, plural, other {# days}}', { n: 2 }, '{n, plural, other {# days}}'],
])('fills %s', (_, message, values, expected) => {
  expect(format(message, values)).toBe(expected);
});

/**
 * Every call makes a new mock, so reports of one test can't be counted in another. `call` is the
 * only id with a text.
 */
function setUp() {
  const onError = vi.fn<(report: string) => void>();
  return { onError, config: { locale: 'de', defaultLocale: 'en', messages: { call: 'Anruf von {name}' }, onError } };
}

test('a text that is missing falls back to the default message, then to the id, and is reported', () => {
  const { config, onError } = setUp();
  expect(formatMessage(config, { id: 'call' }, { name: 'Ann' })).toBe('Anruf von Ann');
  // `nameTextId` puts the text of another id in the place of `{name}`. The `{name}` inside that
  // text stays, since the message is gone over once.
  expect(formatMessage(config, { id: 'call' }, { nameTextId: 'call' })).toBe('Anruf von Anruf von {name}');
  // Has to come before the calls below, which do report.
  expect(onError).not.toHaveBeenCalled();

  expect(formatMessage(config, { id: 'end', defaultMessage: 'Bye {name}' }, { name: 'Ann' })).toBe('Bye Ann');
  // `toString` is inherited by the messages object, but only its own keys count as texts.
  expect(formatMessage(config, { id: 'toString' })).toBe('toString');
  // One report for each of the two missing texts, and none besides.
  expect(onError.mock.calls).toEqual([[expect.stringMatching(/^\[Intl\] /)], [expect.stringMatching(/^\[Intl\] /)]]);
});

// Both values count as having no keys, so a production build returns before the check that
// reports. With at least one value it would get as far as the report.
test.each([undefined, null])('a production build reports no missing text when the values are %s', (values) => {
  // Must precede the call, because `formatMessage` reads the flag each time it runs.
  vi.stubEnv('PROD', true);
  const { config, onError } = setUp();
  expect(formatMessage(config, { id: 'end' }, values)).toBe('end');
  expect(onError).not.toHaveBeenCalled();
});
