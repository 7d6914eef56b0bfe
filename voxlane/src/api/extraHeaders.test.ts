/*
 * Checks which header lines announce a call, and in what order.
 */
import { expect, test } from 'vitest';

import { getExtraHeaders } from './extraHeaders';

test('the headers of a call come in their order, each only when it has something to say', () => {
  // The lines say whether a device is on, so the flags come out inverted: unmuted audio gives 1,
  // muted video gives 0.
  const isMuted = { isMutedAudio: false, isMutedVideo: true };
  expect(getExtraHeaders({ ...isMuted, isRegistered: true, sessionId: '', remoteAddress: '' })).toEqual([
    'X-Pelora-Mic-State: 1',
    'X-Pelora-MainCam-State: 0',
  ]);
  expect(
    getExtraHeaders({ ...isMuted, sessionId: 'abc', isPresentationCall: true, remoteAddress: '10.0.0.5' }).slice(2),
  ).toEqual([
    'X-Pelora-Purgatory-Call: yes',
    'X-Pelora-Session: abc',
    'X-Pelora-Presentation-Call: yes',
    'X-Pelora-Remote: 10.0.0.5',
  ]);
});
