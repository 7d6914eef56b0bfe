/*
 * Checks without a browser which user agent strings allow a track to be added together with its
 * encodings, and which connection calls follow when one video track is added. The second test
 * passes that choice in as an argument, so the machine's own browser string has no say, and its
 * fakes log their calls in order.
 */
import { expect, test } from 'vitest';

import { addTrackWithTransceiver, canAddTransceiver } from './transceivers';

test.each([
  ['Mozilla/5.0 (X11; Linux x86_64; rv:109.0) Gecko/20100101 Firefox/109.0', false],
  ['Mozilla/5.0 (X11; Linux x86_64; rv:109.0) Gecko/20100101 Firefox/110.0', true],
  ['Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/90.0.0.0 Safari/537.36', true],
])('%s can add a track with its encodings: %s', (userAgent, expected) => {
  expect(canAddTransceiver(userAgent)).toBe(expected);
});

test.each([
  [true, 'sendrecv', ['addTransceiver', 'setParameters']],
  [true, 'recvonly', ['addTransceiver']],
  [false, 'sendrecv', ['addTrack', 'setParameters']],
] as const)('with transceivers %s, a track for %s takes %j', async (useAddTransceiver, directionVideo, expected) => {
  const log: string[] = [];
  const track = { kind: 'video' } as MediaStreamTrack;
  const sendEncodings = [{ maxBitrate: 1 }, { maxBitrate: 2 }];
  let encodings: unknown;
  const sender = {
    track,
    // Old browsers know no encodings before they are set.
    getParameters: () => ({}),
    setParameters: async (parameters: RTCRtpSendParameters) => {
      log.push('setParameters');
      encodings = parameters.encodings;
    },
  };
  const connection = {
    addTrack: () => void log.push('addTrack'),
    addTransceiver: () => {
      log.push('addTransceiver');
      return { sender };
    },
    // The faked addTrack returns nothing, so the third row depends on this list to find the
    // transceiver by its track; without it no parameters would be set.
    getTransceivers: () => [{ sender }],
  } as unknown as RTCPeerConnection;
  await addTrackWithTransceiver(connection, track, [], { directionVideo, sendEncodings }, useAddTransceiver);
  expect(log).toEqual(expected);
  // With recvonly setParameters isn't called and encodings stays undefined, so there is nothing to
  // compare.
  if (directionVideo === 'sendrecv') expect(encodings).toEqual(sendEncodings);
});
