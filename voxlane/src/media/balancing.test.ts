/*
 * Checks how much video is sent, from the single decision to the running parts. `resolveEncoding`
 * is tested as a plain function of picture, codec, limit and server command.
 * `VideoSendingBalancer` then applies such results to a fake sender as commands arrive and time
 * passes, and `BitrateStateManager` lowers senders for a spectator and restores them. The two
 * share the senders, so the balancer is told through `hasSavedBitrate` which of them to leave
 * alone.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { API_EVENT_NAMES, type ApiEvents } from '../bus/apiEvents';
import { EventSet } from '../bus/eventSet';
import type { Resolution } from '../connection/connectionParameters';
import { BitrateStateManager } from './bitrateStateManager';
import { type MainCamControl, resolveEncoding } from './senderBalancer';
import { createFakeConnection, FakeSender, FakeTrack } from '../testing/fakeMedia';
import { VideoSendingBalancer, type VideoSendingBalancerOptions } from './videoSendingBalancer';

// With fake time a test can stop one millisecond before a check and count the timers that are
// left.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const HD = { width: 1280, height: 720 };

type Case = {
  picture: Partial<Resolution>;
  maxResolution?: Resolution;
  codec?: string;
  command?: MainCamControl['mainCam'];
  resolution?: string;
  bitrate: number;
  scale: number;
};

// The scale is the larger of the two ratios: for '960x360' it is 720/360 = 2 and not 1280/960, for
// '640x480' it is 1280/640 = 2 and not 720/480. AV1 gets 0.6 of the usual bitrate, so 500_000
// becomes 300_000. Widths of 641 and 1921 lie just above a step, a picture of unknown size gets
// the highest bitrate, and a resolution that can't be read sets no limit.
test.each<Case>([
  { picture: HD, bitrate: 1_000_000, scale: 1 },
  { picture: HD, maxResolution: { width: 640, height: 360 }, bitrate: 500_000, scale: 2 },
  { picture: HD, maxResolution: { width: 640, height: 360 }, codec: 'video/AV1', bitrate: 300_000, scale: 2 },
  { picture: { width: 641, height: 480 }, bitrate: 700_000, scale: 1 },
  { picture: { width: 1920, height: 1080 }, codec: 'video/AV1', bitrate: 1_200_000, scale: 1 },
  { picture: { width: 1921, height: 1080 }, bitrate: 4_000_000, scale: 1 },
  { picture: {}, maxResolution: HD, bitrate: 4_000_000, scale: 1 },
  { picture: HD, command: 'PAUSEMAINCAM', bitrate: 60_000, scale: 200 },
  { picture: HD, command: 'PAUSEMAINCAM', codec: 'video/AV1', bitrate: 36_000, scale: 200 },
  { picture: HD, command: 'RESUMEMAINCAM', bitrate: 1_000_000, scale: 1 },
  // The height decides the scale, but the width that the server named the bitrate.
  { picture: HD, command: 'MAXMAINCAMRESOLUTION', resolution: '960x360', bitrate: 1_000_000, scale: 2 },
  { picture: HD, command: 'MAXMAINCAMRESOLUTION', resolution: '640x480', bitrate: 500_000, scale: 2 },
  { picture: HD, command: 'MAXMAINCAMRESOLUTION', resolution: 'wide', bitrate: 1_000_000, scale: 1 },
])('a picture is sent as it fits: %o', ({ picture, maxResolution, codec = 'video/VP8', bitrate, scale, ...row }) => {
  const track = new FakeTrack(picture).asTrack();
  const control = { mainCam: row.command, resolutionMainCam: row.resolution };
  expect(resolveEncoding({ track, codec, maxResolution, control })).toEqual({
    maxBitrate: bitrate,
    scaleResolutionDownBy: scale,
  });
});

function createBalancer(options?: VideoSendingBalancerOptions) {
  const apiEvents = new EventSet<ApiEvents>(API_EVENT_NAMES);
  const track = new FakeTrack({ width: 640, height: 360 });
  const sender = new FakeSender(track);
  // The audio sender comes first, so the balancer has to pick the video sender by its track and
  // not by its position.
  const connection = createFakeConnection(new FakeSender(new FakeTrack({ kind: 'audio' })), sender);
  const balancer = new VideoSendingBalancer(apiEvents, () => connection, options);
  // Advancing by 0 ms lets pending promises finish without moving the clock.
  const settle = () => vi.advanceTimersByTimeAsync(0);
  return { apiEvents, balancer, connection, sender, settle, track };
}

test('the bitrate follows the commands of the server and the size of the picture until the end', async () => {
  const onSetParameters = vi.fn();
  const { apiEvents, balancer, sender, settle, track } = createBalancer({ onSetParameters });
  await balancer.balance();
  balancer.subscribe();
  expect(sender.encoding?.maxBitrate).toBe(500_000);
  expect(onSetParameters).toHaveBeenCalledTimes(1);

  // Looked at after 1, 3 and 7 s: the longer nothing changes, the more seldom.
  await vi.advanceTimersByTimeAsync(3500);
  // The size changes at 3.5 s, after the check at 3 s, so it is noticed at 7 s: 3500 + 3499 = 6999
  // ms is still too early, and one more millisecond brings the new bitrate.
  track.settings = { width: 1280, height: 720 };
  await vi.advanceTimersByTimeAsync(3499);
  expect(sender.encoding?.maxBitrate).toBe(500_000);
  await vi.advanceTimersByTimeAsync(1);
  expect(sender.encoding?.maxBitrate).toBe(1_000_000);

  apiEvents.trigger('main-cam-control', { mainCam: 'PAUSEMAINCAM' });
  await settle();
  expect(sender.encoding).toEqual({ maxBitrate: 60_000, scaleResolutionDownBy: 200 });
  // A pause outlasts a change of track: the larger picture would otherwise get 2_000_000.
  await sender.replaceTrack(new FakeTrack({ width: 1920, height: 1080 }));
  await settle();
  expect(sender.encoding?.maxBitrate).toBe(60_000);

  balancer.unsubscribe();
  await settle();
  // The end drops the last command and sets the sender once more without it, which gives the full
  // rate for a width of 1920. Later commands find no listener.
  expect(sender.encoding).toEqual({ maxBitrate: 2_000_000, scaleResolutionDownBy: 1 });
  apiEvents.trigger('main-cam-control', { mainCam: 'PAUSEMAINCAM' });
  await settle();
  expect(sender.encoding?.maxBitrate).toBe(2_000_000);
  expect(vi.getTimerCount()).toBe(0);
});

test('a pass that the end overtakes leaves nothing behind', async () => {
  const { balancer } = createBalancer();
  const pass = balancer.balance();
  // Called while the pass is still pending; when the pass finishes, it must not schedule the next
  // check.
  balancer.unsubscribe();
  await pass;
  expect(vi.getTimerCount()).toBe(0);
});

test('of several commands at once the first and the newest are carried out', async () => {
  const { apiEvents, balancer, sender, settle } = createBalancer();
  balancer.subscribe();
  apiEvents.trigger('main-cam-control', { mainCam: 'PAUSEMAINCAM' });
  apiEvents.trigger('main-cam-control', { mainCam: 'MAXMAINCAMRESOLUTION', resolutionMainCam: '320x180' });
  apiEvents.trigger('main-cam-control', { mainCam: 'RESUMEMAINCAM' });
  await settle();
  // The first command is already under way and the third replaces the waiting second, hence two
  // calls instead of three. The result is that of `RESUMEMAINCAM` at a width of 640.
  expect([sender.encoding?.maxBitrate, sender.setCalls]).toEqual([500_000, 2]);
});

test('a codec that suffers from it is left alone', async () => {
  const { balancer, sender } = createBalancer({ ignoreForCodec: 'h264' });
  // 'h264' matches 'video/H264', so neither the case nor the 'video/' prefix matters.
  sender.codec = 'video/H264';
  expect((await balancer.balance()).isChanged).toBe(false);
  expect(sender.setCalls).toBe(0);
  await expect(new VideoSendingBalancer(new EventSet<ApiEvents>([]), () => undefined).balance()).rejects.toThrow(
    'connection is not exist',
  );
});

test('a spectator sends little, whatever is balanced meanwhile, and afterwards what he sent before', async () => {
  const bitrates = new BitrateStateManager();
  const { balancer, connection, sender, settle } = createBalancer({
    hasSavedBitrate: (own) => bitrates.hasSavedBitrate(own),
  });
  const [audio] = connection.getSenders() as unknown as FakeSender[];
  await balancer.balance();
  const lowered = bitrates.setMinBitrateForSenders(connection);
  const restored = bitrates.restoreBitrateForSenders(connection);
  const loweredAgain = bitrates.setMinBitrateForSenders(connection);
  // The three changes are started without waiting for one another and still have to take effect in
  // order, so the senders end up lowered.
  await Promise.all([lowered, restored, loweredAgain]);
  await balancer.balance();
  balancer.unsubscribe();
  await settle();
  // Neither a further pass nor the balancer's reset at its end may raise a sender whose bitrate is
  // saved.
  expect([audio?.encoding?.maxBitrate, sender.encoding?.maxBitrate]).toEqual([6000, 60_000]);

  await bitrates.restoreBitrateForSenders(connection);
  // The video returns to the 500_000 that `balance` set, not to the lowered 60_000, so the second
  // lowering hasn't overwritten the saved value with its own.
  expect([audio?.encoding?.maxBitrate, sender.encoding?.maxBitrate]).toEqual([520_000, 500_000]);
  expect(bitrates.getSavedCount()).toBe(0);
});

test('a change that the end of a call has caught does not hold up the next call', async () => {
  const bitrates = new BitrateStateManager();
  const [caught, next] = [new FakeSender(new FakeTrack()), new FakeSender(new FakeTrack())];
  // This promise never settles, so a queue that still waited for it after `clearAll` would block
  // the next call for good.
  caught.setParameters = () => new Promise(() => {});
  void bitrates.setMinBitrateForSenders(createFakeConnection(caught));
  bitrates.clearAll();
  await bitrates.setMinBitrateForSenders(createFakeConnection(next));
  expect(next.encoding?.maxBitrate).toBe(60_000);
});
