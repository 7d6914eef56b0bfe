/*
 * Checks that a PIN is read from digits or Base64 without leading zeros, and that other input
 * gives `undefined`.
 */
import { expect, test } from 'vitest';

import { decodePin } from './decodePin';

test.each([
  ['0042', '42'],
  ['123456789012345678901', '123456789012345678901'],
  [btoa('1234'), '1234'],
  [btoa('0'), undefined],
  ['0', undefined],
  ['', undefined],
  ['not a pin', undefined],
  [btoa('12ab'), undefined],
  [undefined, undefined],
])('%s gives %s', (value, pin) => {
  expect(decodePin(value)).toBe(pin);
});
