/*
 * Checks the text helpers with input as people paste or type it, including invisible characters
 * and letters outside Latin.
 */
import { expect, test } from 'vitest';

import {
  cleanServerAddress,
  getErrorMessage,
  getInitialsFromName,
  getSubstringInsideSquareBrackets,
  isNumericString,
  removeDeprecatedSymbols,
  trimTextWhenStartsWithSpace,
} from './index';

test.each([
  ['ivan petrov', 'IP'],
  ['Ann', 'AN'],
  ['(Ann) Lee', 'A'],
  ['анна-мария иванова', 'АМ'],
  ['+7 916 000', '+9'],
  ['𐐨𐐩 lee', '𐐀L'],
  ['...', ''],
])('the initials of %s are %s', (name, initials) => expect(getInitialsFromName(name)).toBe(initials));

test('texts are taken apart and cleaned', () => {
  expect(getSubstringInsideSquareBrackets('a [] [b] [c]')).toBe('b');
  expect(getSubstringInsideSquareBrackets('a [] b')).toBeUndefined();
  // The leading mark without a width has to go first: the pattern for the scheme matches only at
  // the very start.
  expect(cleanServerAddress('\u200Bhttps://conf.example.org/\u00A0\n')).toBe('conf.example.org');
  expect(removeDeprecatedSymbols('<a> & b/c', '&/><')).toBe('a  bc');
  expect([' a ', 'a '].map(trimTextWhenStartsWithSpace)).toEqual(['a', 'a ']);
  expect(['007', '1.5', '', '١', 7].map(isNumericString)).toEqual([true, false, false, false, false]);
  // An empty message falls through to JSON, and an error's message isn't enumerable, so "{}" is
  // left.
  expect([new Error('no'), new Error(''), { code: 1 }].map(getErrorMessage)).toEqual(['no', '{}', '{"code":1}']);
});
