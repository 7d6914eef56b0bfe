/*
 * Feeds made-up readings to `StatsManager` and `MainStreamHealthMonitor` and checks what they
 * conclude from them. `createManager` builds a manager on a fake call, and its `collect` triggers
 * `collected` by hand, so no peer connection is read. `createMonitor` puts a health monitor on top
 * and notes its events as short strings. Since conclusions come from comparing neighbouring
 * readings, the order of the `collect` and `receive` calls is what each test is about.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { createCall } from '../testing/createCall';
import { FakeStream, FakeTrack } from '../testing/fakeMedia';
import type { CollectedStatistics } from './collectedStatistics';
import { MainStreamHealthMonitor } from './mainStreamHealthMonitor';
import type { OutboundVideoStrictness } from './outboundVideo';
import { StatsManager } from './statsManager';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * One reading, cut down to the values these tests vary. What is left out reaches the manager as
 * undefined, like a report that is absent.
 */
type Sample = {
  bitrate?: number;
  received?: Partial<RTCInboundRtpStreamStats>;
  sent?: Partial<RTCOutboundRtpStreamStats>;
  source?: { trackIdentifier?: string; frames?: number };
};

function createManager() {
  const { callManager } = createCall();
  // The track starts unmuted, and is handed out so that a test can mute it later: the monitor's
  // verdict on missing frames depends on that.
  const track = Object.assign(new FakeTrack(), { muted: false });
  callManager.getMainRemoteStream = () => new FakeStream([track]).asStream();
  const sendStats = vi.fn<(stats: object) => Promise<void>>(async () => {});
  const manager = new StatsManager({ callManager, apiManager: { sendStats } });
  /** As if the peer connection had been read. */
  const collect = ({ bitrate, received, sent, source }: Sample) =>
    manager.events.trigger('collected', {
      outbound: { video: { outboundRtp: sent, mediaSource: source } },
      inbound: {
        video: { inboundRtp: received },
        additional: { candidatePair: { availableIncomingBitrate: bitrate } },
      },
    } as CollectedStatistics);
  return { callManager, collect, manager, sendStats, track };
}

// Each value is compared with the reading just before it, not with the last one sent. The first
// has nothing to compare with, 1,240,000 is only 24 % more, and 1,550,000 is exactly 25 % more
// than that and is sent. A fall to 0 is a full change, and a rise from 0 counts however small it
// is.
test('the server hears of a bitrate that changed by a quarter since the last reading', () => {
  const { collect, manager, sendStats } = createManager();
  for (const bitrate of [1_000_000, 1_240_000, 1_550_000, 0, 1]) collect({ bitrate });
  expect(sendStats.mock.calls.flat()).toEqual(
    [1_550_000, 0, 1].map((availableIncomingBitrate) => ({ availableIncomingBitrate })),
  );
  // Stopping forgets both readings, so the 5 that follows is a first reading again and is not
  // sent.
  manager.stop('call-ended');
  collect({ bitrate: 5 });
  expect(sendStats).toHaveBeenCalledTimes(3);
});

// A restart is a stop followed by a start: `stopped` is told with the event's name as reason, yet
// a reading is requested again at once. The first start tells no stop, and the end of the call
// leaves nothing requested.
test('readings begin anew with each new stream', async () => {
  const { callManager, manager } = createManager();
  const stopped: string[] = [];
  manager.on('stopped', ({ reason }) => stopped.push(reason));
  callManager.events.trigger('peerconnection:confirmed', {} as RTCPeerConnection);
  expect(manager.statsPeerConnection.requested).toBe(true);
  callManager.events.trigger('recv-session-started');
  expect([stopped, manager.statsPeerConnection.requested]).toEqual([['recv-session-started'], true]);
  callManager.events.trigger('ended', { originator: 'remote', message: null, cause: 'Terminated' });
  expect([stopped[1], manager.statsPeerConnection.requested]).toEqual(['call-ended', false]);
});

/** What was sent when the track was replaced, and one second and two seconds later. */
const before = { packetsSent: 100, bytesSent: 50_000, framesEncoded: 100 };
/**
 * Against `before` this is 6 packets, 9,000 bytes and 4 frames more; `later` is 50 packets, 49,000
 * bytes and 40 frames more.
 */
const soon = { packetsSent: 106, bytesSent: 59_000, framesEncoded: 104 };
const later = { packetsSent: 150, bytesSent: 99_000, framesEncoded: 140 };

// One more packet, with no new bytes or frames, is enough for "fast" but not for "normal".
// "strict" is not content with two good readings, and repeating the same high totals does not help
// either: they must go on growing, if only by one byte.
test.each<[OutboundVideoStrictness, (typeof before)[], boolean]>([
  ['fast', [{ ...before, packetsSent: 101 }], true],
  ['normal', [{ ...before, packetsSent: 101 }], false],
  ['normal', [soon], true],
  ['strict', [soon, later], false],
  ['strict', [soon, later, { ...later, bytesSent: 99_001 }], true],
  ['strict', [later, later, later], false],
])('"%s" waits for a replaced track until enough of it is sent', async (strictness, readings, isSeen) => {
  const { collect, manager } = createManager();
  // This reading becomes the baseline, so it has to come before the wait begins.
  collect({ sent: before, source: { trackIdentifier: 'old' } });
  // The wait subscribes before its first pause, so the readings collected right below already
  // reach it. Both outcomes are turned into a string at once, so that a rejection during the timer
  // run is handled.
  const outcome = manager.waitForOutboundVideoPackets('new', { strictness }).then(
    () => 'sent',
    (error: Error) => error.message,
  );
  // The old track's totals have grown by plenty here, but they must not count for the new one;
  // otherwise the second row would end as sent.
  collect({ sent: later, source: { trackIdentifier: 'old' } });
  for (const sent of readings) collect({ sent, source: { trackIdentifier: 'new' } });
  // As long as the default timeout, so a wait that is still open fails here.
  await vi.advanceTimersByTimeAsync(5000);
  expect(await outcome).toBe(isSeen ? 'sent' : 'Timed out waiting for outbound-rtp packets with video track new');
});

/**
 * Without `minimum` the monitor's own default applies, which the first test below shows to be
 * three readings in a row.
 */
function createMonitor(minimum?: number) {
  const { callManager, collect, manager, track } = createManager();
  const monitor = new MainStreamHealthMonitor(manager, callManager, minimum);
  const told: unknown[] = [];
  monitor.on('inbound-video-problem-detected', ({ reason, consecutiveProblemSamplesCount }) =>
    told.push(`${reason} ${consecutiveProblemSamplesCount}`),
  );
  monitor.on('inbound-video-problem-resolved', ({ reason }) => told.push(`${reason} resolved`));
  monitor.on('inbound-video-problem-reset', ({ reason, resetCause }) => told.push(`${reason} ${resetCause}`));
  /** Each number is the count of packets and bytes received so far. */
  const receive = (...counts: number[]) => {
    for (const count of counts) collect({ received: { packetsReceived: count, bytesReceived: count } });
  };
  return { callManager, collect, monitor, receive, told, track };
}

// The first 10 has no predecessor, so three equal readings make only two stalled ones. The fourth
// is the third in a row and is told, the fifth is not told again, and 11 resolves it.
test('a picture that stays away is told once, and so is its return', () => {
  const { callManager, receive, told } = createMonitor();
  receive(10, 10, 10);
  expect(told).toEqual([]);
  receive(10, 10, 11);
  expect(told).toEqual(['inbound-video-stalled 3', 'inbound-video-stalled resolved']);
  // Two stalled readings, then two with nothing received: the reason changes, so counting starts
  // over and neither reaches three.
  receive(11, 11, 0, 0);
  expect(told).toHaveLength(2);
  // The third zero in a row tells of the problem. The quality change then resets it, and the end
  // of the call finds nothing left to reset.
  receive(0);
  callManager.events.trigger('recv-quality-changed', {
    previousQuality: 'low',
    quality: 'high',
    effectiveQuality: 'high',
  });
  callManager.events.trigger('ended', { originator: 'remote', message: null, cause: 'Terminated' });
  expect(told.slice(2)).toEqual(['no-inbound-video-traffic 3', 'no-inbound-video-traffic recv-quality-changed']);
});

// The frame counts stay at 9 throughout. They are new in the first reading, having no predecessor,
// and stale from the second on, where the packets also reach 500. That reading is still no problem
// because the track is not muted.
test('packets without pictures are a problem once the track is muted', () => {
  const { collect, monitor, told, track } = createMonitor(1);
  const receive = (packetsReceived: number) =>
    collect({ received: { packetsReceived, bytesReceived: packetsReceived, framesReceived: 9, framesDecoded: 9 } });
  receive(499);
  receive(500);
  expect(told).toEqual([]);
  track.muted = true;
  receive(501);
  expect(told).toEqual(['invalid-inbound-frames 1']);
  for (const count of [0, 1.5]) {
    expect(() => monitor.setMinConsecutiveProblemSamplesCount(count)).toThrow('should be a positive integer');
  }
});
