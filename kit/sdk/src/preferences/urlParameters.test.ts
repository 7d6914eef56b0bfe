/*
 * Checks, as a table of address, stored settings and result, what a page address changes in the
 * connection settings.
 */
import { expect, test } from 'vitest';

import { readUrlConnectionParameters } from './urlParameters';

const login = { enteredName: 'anna', enteredPassword: 'secret', isRegisteredUser: true };
const guest = { isRegisteredUser: false };

// '12a' is not all digits, so the stored '1' stays, and a name of forbidden characters alone
// leaves 'Ben'. `btoa('an~~')` contains a "+", which the row turns into a blank to show that it is
// restored. Another account's login never replaces a stored name, even one without a password.
test.each([
  [
    { conference: '12a', displayName: ' <Anna> ' },
    { conference: '1' },
    { ...guest, conference: '1', displayName: 'Anna' },
  ],
  [
    { conference: '2', displayName: '"@"' },
    { conference: '1', displayName: 'Ben' },
    { ...guest, conference: '2', displayName: 'Ben' },
  ],
  [{ number: 'anna', password: btoa('secret') }, {}, login],
  [{ number: 'anna', password: '%' }, {}, guest],
  [
    { number: 'anna', password: btoa('an~~').replace('+', ' ') },
    { enteredName: '' },
    { ...login, enteredPassword: 'an~~' },
  ],
  [{ number: 'ben', password: btoa('other') }, login, login],
  [
    { number: 'ben', password: btoa('other') },
    { enteredName: 'anna' },
    { enteredName: 'anna', isRegisteredUser: true },
  ],
  [{ number: 'anna', password: btoa('secret') }, { enteredName: 'anna' }, login],
])('the address %j over %j gives %j', (url, stored, connectionSettings) => {
  expect(readUrlConnectionParameters(url, { connectionSettings: stored })).toEqual({
    status: 'valid',
    value: { appSettings: {}, connectionSettings },
  });
});
