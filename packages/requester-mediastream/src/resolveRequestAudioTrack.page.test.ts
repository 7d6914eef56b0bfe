/*
 * The tests open real audio inputs of the browser through resolveRequestAudioTrack and hand each
 * result back as `track` with the next request. That is needed because the function keeps nothing
 * alive by itself: it compares the track it is given with the last one it opened. The number of
 * getUserMedia calls shows whether a microphone was opened anew, and the live tracks show whether
 * the old one was let go.
 */
import { isCancelError } from '@pelora/async';
import { beforeAll, expect, test } from 'vitest';

import { FAKE_AUDIO_IN_DEVICE_ID, isFakeAudioError, resolveRequestAudioTrack } from './index';
import { findDeviceIds, watchUserMedia } from './testing/browserMedia';

let microphone: { audioInputDeviceId: string; echoCancellation: boolean };
let otherDeviceId: string;

beforeAll(async () => {
  // The browser has to offer two audio inputs, as the first test changes from one to the other.
  const [first, second] = await findDeviceIds('audioinput');
  microphone = { audioInputDeviceId: first!, echoCancellation: true };
  otherDeviceId = second!;
});

test('a microphone is opened anew only for another device or echo cancellation', async () => {
  const { getUserMedia, liveTracks } = watchUserMedia();
  const { nativeRequestAudioTrack } = resolveRequestAudioTrack();
  // The rest pattern leaves only the two flags in `changes`, so the comparison would also show an
  // unexpected further field.
  const { resultAudioTrack: track, ...changes } = await nativeRequestAudioTrack(microphone);
  expect(changes).toEqual({ isChangedAudioTrack: true, isChangedAny: true });
  expect(await nativeRequestAudioTrack({ ...microphone, track })).toEqual({
    resultAudioTrack: track,
    isChangedAudioTrack: false,
    isChangedAny: false,
  });

  // Echo cancellation changes first and the device second, each against the track opened just
  // before. With the first opening that makes three calls; the repeated request in between adds
  // none.
  const withEcho = { ...microphone, echoCancellation: false };
  const { resultAudioTrack: second } = await nativeRequestAudioTrack({ ...withEcho, track });
  const other = { ...withEcho, audioInputDeviceId: otherDeviceId };
  const { resultAudioTrack: third } = await nativeRequestAudioTrack({ ...other, track: second });
  expect([getUserMedia.mock.calls.length, liveTracks()]).toEqual([3, [third]]);
  expect(third.getSettings()).toMatchObject({ deviceId: otherDeviceId, echoCancellation: false });
});

test('the fake microphone lets the real one go', async () => {
  const { liveTracks } = watchUserMedia();
  const { nativeRequestAudioTrack } = resolveRequestAudioTrack();
  const { resultAudioTrack: track } = await nativeRequestAudioTrack(microphone);
  // The held track is stopped before the error is thrown, so the rejection comes with no
  // microphone left on.
  const fake = nativeRequestAudioTrack({ ...microphone, audioInputDeviceId: FAKE_AUDIO_IN_DEVICE_ID, track });
  await expect(fake).rejects.toSatisfy(isFakeAudioError);
  expect(liveTracks()).toEqual([]);
});

test('after a cancelled change the same request opens the microphone, whose old track has ended', async () => {
  const { liveTracks } = watchUserMedia();
  const { nativeRequestAudioTrack, cancelNativeRequestAudioTrack } = resolveRequestAudioTrack();
  const { resultAudioTrack: track } = await nativeRequestAudioTrack(microphone);
  const change = { ...microphone, echoCancellation: false, track };
  const cancelled = nativeRequestAudioTrack(change);
  // The cancellation follows in the same turn, before the change can open anything. What was
  // cancelled is not remembered as opened.
  cancelNativeRequestAudioTrack();
  await expect(cancelled).rejects.toSatisfy(isCancelError);

  // Two equal requests do not share an answer: the newer one replaces the older, which is rejected
  // as cancelled.
  const replaced = nativeRequestAudioTrack(change);
  const wanted = nativeRequestAudioTrack(change);
  await expect(replaced).rejects.toSatisfy(isCancelError);
  const { resultAudioTrack } = await wanted;
  // Polled, so that a track which is let go a moment after `wanted` has fulfilled does not fail
  // the test.
  await expect.poll(liveTracks).toEqual([resultAudioTrack]);
});

test('an unplugged microphone is opened again', async () => {
  const { nativeRequestAudioTrack } = resolveRequestAudioTrack();
  const { liveTracks } = watchUserMedia();
  const { resultAudioTrack: track } = await nativeRequestAudioTrack(microphone);
  track.stop(); // a track ends in the same way when its device goes away
  const { resultAudioTrack } = await nativeRequestAudioTrack({ ...microphone, track });
  expect(liveTracks()).toEqual([resultAudioTrack]);
});

test('without a device there is nothing to open', async () => {
  const { nativeRequestAudioTrack } = resolveRequestAudioTrack();
  // There is no held track to return instead, so the request has to throw. The expected text ends
  // at the brace, and the JSON of the state behind it is not compared.
  await expect(nativeRequestAudioTrack({ ...microphone, audioInputDeviceId: '' })).rejects.toThrow(
    'audioTrack request not possible: canProcessRequestAudioTrack false, {',
  );
});
