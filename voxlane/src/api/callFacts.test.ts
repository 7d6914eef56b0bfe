/*
 * Pins down two readings of call facts: the cause that the server attaches to the end of a call,
 * and the header lines with which a call is announced.
 */
import { expect, test } from 'vitest';

import { createRequest } from '../testing/createRequest';
import { readDisconnectCause } from './disconnectCause';
import { getExtraHeaders } from './extraHeaders';

// `raw` keeps the blanks and the sign, while the code comes from the trimmed text: ' 1003 ' gives
// 1003. The table has no 1005, so its key is undefined, which toEqual treats as absent.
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
  const events = [
    { originator: 'local', message: bye },
    { originator: 'remote', message: createRequest(headers, 'INFO') },
    { originator: 'remote', message: createRequest({}, 'BYE') },
    { originator: 'remote', message: null },
  ] as const;
  // toBe asks for the very same object, so an event without a cause must come back uncopied.
  for (const event of events) expect(readDisconnectCause(event)).toBe(event);
});

test('the headers of a call come in their order, each only when it has something to say', () => {
  const isMuted = { isMutedAudio: false, isMutedVideo: true };
  expect(getExtraHeaders({ ...isMuted, isRegistered: true, sessionId: '', remoteAddress: '' })).toEqual([
    'X-Pelora-Mic-State: 1',
    'X-Pelora-MainCam-State: 0',
  ]);
  // With `isRegistered` left out the call counts as unregistered; slice(2) drops the two state
  // lines checked above.
  expect(
    getExtraHeaders({ ...isMuted, sessionId: 'abc', isPresentationCall: true, remoteAddress: '10.0.0.5' }).slice(2),
  ).toEqual([
    'X-Pelora-Purgatory-Call: yes',
    'X-Pelora-Session: abc',
    'X-Pelora-Presentation-Call: yes',
    'X-Pelora-Remote: 10.0.0.5',
  ]);
});
