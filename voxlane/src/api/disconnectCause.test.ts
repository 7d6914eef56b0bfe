/*
 * Checks which call endings yield a disconnect cause and how far its text is understood.
 */
import { expect, test } from 'vitest';

import { createRequest } from '../testing/createRequest';
import { readDisconnectCause } from './disconnectCause';

// A text that isn't all digits after an optional sign, such as '10a', or that exceeds the safe
// integers, such as the row of nines, yields `raw` alone.
test.each([
  [' 1003 ', { raw: ' 1003 ', code: 1003, key: 'DISCONNECTED_BY_MODERATOR' }],
  ['+1004', { raw: '+1004', code: 1004, key: 'CONFERENCE_FINISHED' }],
  ['1005', { raw: '1005', code: 1005 }],
  ['10a', { raw: '10a' }],
  ['99999999999999999999', { raw: '99999999999999999999' }],
])('the server ends a call with cause %j', (text, disconnectCause) => {
  const message = createRequest({ 'X-PELORA-DISCONNECT-CAUSE': text }, 'BYE');
  const event = { originator: 'remote', message } as const;
  expect(readDisconnectCause(event)).toEqual({ ...event, disconnectCause });
});

test('nobody else can give a cause', () => {
  const headers = { 'X-PELORA-DISCONNECT-CAUSE': '1003' };
  const bye = createRequest(headers, 'BYE');
  // Each entry fails one condition: a local originator, a method other than BYE or CANCEL, no
  // cause header, no message.
  const events = [
    { originator: 'local', message: bye },
    { originator: 'remote', message: createRequest(headers, 'INFO') },
    { originator: 'remote', message: createRequest({}, 'BYE') },
    { originator: 'remote', message: null },
  ] as const;
  for (const event of events) expect(readDisconnectCause(event)).toBe(event);
});
