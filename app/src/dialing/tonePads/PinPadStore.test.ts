/*
 * Offers a text to a store that already holds "1": a usable text replaces the digit, an unusable
 * one leaves it, and an empty one clears it.
 */
import { expect, onTestFinished, test } from 'vitest';

import type { ConnectionState } from '../../connection';
import { PinPadStore } from './PinPadStore';

test.each([
  [' 47\u00A011\u200B ', '4711'],
  ['４７１１', '4711'],
  ['47 11', '1'],
  ['47a', '1'],
  ['', ''],
])('after "1", the PIN field takes %j as %j', (text, value) => {
  const store = new PinPadStore({} as ConnectionState);
  onTestFinished(() => store.destroy());
  store.offer('1');
  store.offer(text);
  expect(store.state.value).toBe(value);
});
