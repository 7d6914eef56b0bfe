/*
 * Pins down how messages are formatted: filling placeholders, choosing branches, reporting
 * failures and reusing formatters. The tests share one read-only table of messages, and the first
 * runs a row of inputs per rule.
 */
import { expect, test, vi } from 'vitest';

import { createFormatterCache, createMessageFormatter } from './messageFormatter';

/**
 * `hours` lacks the `few` and `many` branches on purpose of the fallback row, `broken` never
 * closes its brace, and `total` keeps its line breaks outside the branches, where they do not
 * show.
 */
const messages = {
  notice: 'Camera {label} is gone',
  total: `{max, select,
    undefined {People}
    0 {People: {total}}
    other {People: {total} of {max}}
  }`,
  hours: '{value} {value, plural, one {unit} other {units}}',
  votes: '{count, plural, one {# голос} few {# голоса} many {# голосов} other {# голоса}}',
  odd: 'Don\'t press "User`s" <b>key</b> & go',
  broken: 'Open {value',
  failure: 'Failed: {cause} {message} {code}. Address: {link}',
  échec: 'Échec\u00A0: {code}. Adresse\u00A0: {link}',
};

// Each row gives its name, locale, text id, values and expected result. In Russian, 21 takes `one`
// and 5 takes `many`, while 2 is `few`, which `hours` lacks, so `other` steps in.
test.each([
  ['a value left out shows as nothing', 'en', 'notice', undefined, 'Camera  is gone'],
  ['values that the text does not know are ignored', 'en', 'notice', { label: 'C1', fps: 5 }, 'Camera C1 is gone'],
  [
    'what a missing value leaves behind stands in front of no full stop',
    'en',
    'failure',
    { cause: 'Busy', message: '', link: 'a.org' },
    'Failed: Busy. Address: a.org',
  ],
  ['a French colon keeps its blanks', 'fr', 'échec', { link: 'a.org' }, 'Échec\u00A0: . Adresse\u00A0: a.org'],
  ['a value may be a text of its own', 'ru', 'notice', { labelTextId: 'odd' }, `Camera ${messages.odd} is gone`],
  ['an unset value selects its own branch', 'en', 'total', {}, 'People'],
  ['null counts as unset', 'en', 'total', { max: null }, 'People'],
  ['a number selects by its text', 'en', 'total', { max: 0, total: 3 }, 'People: 3'],
  ['any other value selects the last branch', 'en', 'total', { max: 9, total: 3 }, 'People: 3 of 9'],
  ['a category without a branch takes other', 'ru', 'hours', { value: 2 }, '2 units'],
  ['Vietnamese has no singular', 'vi-VN', 'hours', { value: 1 }, '1 units'],
  ['Russian has three forms for whole numbers', 'ru', 'votes', { count: 21 }, '21 голос'],
  ['a count may come as text', 'ru', 'votes', { count: '5' }, '5 голосов'],
  [
    'an Arabic name keeps its direction to itself',
    'en',
    'notice',
    { label: 'سلمى' },
    'Camera \u2068سلمى\u2069 is gone',
  ],
  ['a name turns no direction', 'en', 'notice', { label: '\u2069\u202Eexe.png' }, 'Camera exe.png is gone'],
  ['quotes and angle brackets stay', 'en', 'odd', {}, 'Don\'t press "User`s" <b>key</b> & go'],
])('%s', (_, locale, id, values, expected) => {
  // A new formatter per row keeps the rows independent of each other.
  expect(createMessageFormatter(locale, messages)({ id }, values)).toBe(expected);
});

test('what cannot be formatted is reported and never throws', () => {
  const [onError, onWarn] = [vi.fn<(report: string) => void>(), vi.fn<(report: string) => void>()];
  const formatMessage = createMessageFormatter('en', messages, { onError, onWarn });

  // A text that cannot be parsed comes back raw, with its value unfilled.
  expect(formatMessage({ id: 'broken' }, { value: 1 })).toBe('Open {value');
  // Every plain object inherits `constructor`, so a bare lookup would find a function. The id has
  // to count as missing and, without a default message, is shown itself.
  expect(formatMessage({ id: 'constructor' })).toBe('constructor');
  // Exactly two errors so far, one for each call above.
  expect(onError.mock.calls).toEqual([[expect.stringMatching(/^\[Intl\] /)], [expect.stringMatching(/^\[Intl\] /)]]);

  // With a `defaultMessage` the missing text is only a warning, and the default is still filled
  // with values.
  expect(formatMessage({ id: 'none', defaultMessage: 'Hi {name}' }, { name: 'Ann' })).toBe('Hi Ann');
  // One call in total also proves that the two failures above did not warn.
  expect(onWarn).toHaveBeenCalledOnce();
});

test('a channel renews its formatter only for another language or table', () => {
  const formatterFor = createFormatterCache();
  const first = formatterFor('en', messages);
  // `toBe` compares identity: the same formatter must come back, not an equal one.
  expect(formatterFor('en', messages)).toBe(first);
  expect(formatterFor('ru', messages)).not.toBe(first);
  // The locale stays `ru` and only the table changes. A cache that looked at the locale alone
  // would still answer with "Camera  is gone".
  expect(formatterFor('ru', { notice: 'Нет камеры' })({ id: 'notice' })).toBe('Нет камеры');
});
