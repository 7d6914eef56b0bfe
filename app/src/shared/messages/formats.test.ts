/*
 * Pins the edges of the formats: counts around 1 and 99, and accounts with blank names or no
 * registration.
 */
import { expect, test } from 'vitest';

import { formatAccountAddress, formatAccountDisplayName, formatBadgeCount } from './formats';

test('a badge counts from 1 to 99', () => {
  expect([-1, 0, 1, 99, 100].map(formatBadgeCount)).toEqual(['', '', '1', '99', '99+']);
});

// A single space counts as no name, so the first choice falls through to the next, down to 'n/a'
// or '-'.
test.each([
  [{ displayName: 'Anna', name: '1001', sipServerUrl: 'srv', isRegisteredUser: true }, 'Anna', '1001@srv'],
  [{ displayName: ' ', name: '1001', sipServerUrl: 'srv', isRegisteredUser: true }, '1001', '1001@srv'],
  [{ name: '1001', sipServerUrl: 'srv', isRegisteredUser: false }, 'n/a', 'srv'],
  [{ name: ' ', sipServerUrl: '', isRegisteredUser: true }, 'n/a', '-'],
])('the account %j reads %s at %s', (account, name, address) => {
  expect([formatAccountDisplayName(account), formatAccountAddress(account)]).toEqual([name, address]);
});
