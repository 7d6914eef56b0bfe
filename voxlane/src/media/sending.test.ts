/*
 * Checks how outgoing media is prepared: the scales worked out for a maximum resolution, the
 * merging of wanted values into a sender's parameters, and the choice and order of tracks in the
 * sent stream. Fake tracks, senders and streams stand in for the browser's. The steps within the
 * sender test build on each other, as they share one sender.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { prepareMediaStream } from './prepareMediaStream';
import { resolveSendEncodings } from './sendEncodings';
import { setEncodingsToSender, setParametersToSender } from './senderParameters';
import { FakeSender, FakeStream, FakeTrack, stubMediaStream } from '../testing/fakeMedia';

afterEach(() => void vi.unstubAllGlobals());

const HD = { width: 1280, height: 720 };

test.each([
  { picture: { width: 1920, height: 1080 }, given: undefined, scales: [1.5] },
  { picture: { width: 1920, height: 1080 }, given: [2, undefined], scales: [2, 1.5] },
  // What fits is sent as it is, also by who wanted less.
  { picture: { width: 640, height: 360 }, given: [2], scales: [1] },
])('encodings of $picture with scales $given become $scales', ({ picture, given, scales }) => {
  const videoTrack = new FakeTrack(picture).asTrack();
  const sendEncodings = given?.map((scaleResolutionDownBy) => ({ scaleResolutionDownBy, maxBitrate: 7 }));
  const resolved = resolveSendEncodings({ videoTrack, sendEncodings, maxResolution: HD });
  expect(resolved?.map(({ scaleResolutionDownBy }) => scaleResolutionDownBy)).toEqual(scales);
  // Without a maximum the very same array comes back, or undefined if none was given.
  expect(resolveSendEncodings({ videoTrack, sendEncodings })).toBe(sendEncodings);
});

test('a sender is touched only for real changes', async () => {
  const sender = new FakeSender(new FakeTrack(), {
    encodings: [{ maxBitrate: 5 }],
    degradationPreference: 'balanced',
  });
  // A scale of 0.5 is raised to 1, which equals the default of an absent scale, so nothing is
  // written and the sender counts as unchanged.
  const kept = {
    encodings: [{ maxBitrate: 5, scaleResolutionDownBy: 0.5 }],
    degradationPreference: 'balanced',
  } as const;
  expect((await setParametersToSender(sender.asSender(), kept)).isChanged).toBe(false);
  expect(sender.setCalls).toBe(0);

  const onSetParameters = vi.fn();
  // No bitrate is given and no reset allowed, so the 5 from the start has to survive next to the
  // new scale.
  await setEncodingsToSender(sender.asSender(), { scaleResolutionDownBy: 3 }, onSetParameters);
  expect(onSetParameters).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ encodings: [{ maxBitrate: 5, scaleResolutionDownBy: 3 }] }),
  );
  // A preference that isn't given again is dropped.
  expect(sender.getParameters().degradationPreference).toBeUndefined();

  // With a reset allowed, the missing bitrate is deleted, but a missing scale still leaves the 3
  // in place.
  await setParametersToSender(sender.asSender(), { encodings: [{}] }, { isResetAllowed: true });
  expect(sender.encoding).toEqual({ scaleResolutionDownBy: 3 });
});

test('only what is to be sent gets into the stream, sound first', () => {
  stubMediaStream();
  // The video track is put first, so that audio coming out first proves the sorting.
  const stream = new FakeStream([new FakeTrack(), new FakeTrack({ kind: 'audio' })]).asStream();
  const kinds = (options: Parameters<typeof prepareMediaStream>[1]) =>
    prepareMediaStream(stream, options)
      ?.getTracks()
      .map(({ kind, contentHint }) => `${kind} ${contentHint}`);
  // This has to run before the case with "detail": the hint is set on the shared track itself and
  // "none" doesn't take it off again.
  expect(kinds({ contentHint: 'none' })).toEqual(['audio ', 'video ']);
  expect(kinds({ contentHint: 'detail' })).toEqual(['audio ', 'video detail']);
  expect(kinds({ directionVideo: 'recvonly' })).toEqual(['audio ']);
  expect(kinds({ directionVideo: 'recvonly', directionAudio: 'recvonly' })).toBeUndefined();
  expect(prepareMediaStream(undefined)).toBeUndefined();
});
