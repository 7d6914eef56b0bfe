/*
 * Runs the real reading loop, collecting and parsing included, over fake senders and receivers.
 * `createSource` gives each report an id made of its track's id and its position, so an
 * expectation such as `room 1` tells both whose report was taken and which one. `createReader`
 * wires the sources to a `StatsPeerConnection` and spies on its events. Time is faked, so a
 * reading happens only when a test moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import type { RemoteStreams } from '../bus/callEvents';
import { FakeStream, FakeTrack } from '../testing/fakeMedia';
import { resolveNextInterval, StatsPeerConnection } from './statsPeerConnection';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** A sender or receiver whose reports carry its track's id. */
function createSource(kind: 'audio' | 'video', id: string) {
  // The position in this list becomes the number in the report's id: 0 is outbound, 1 inbound, 2
  // and 3 the candidate pairs, 4 the transport. There are two pairs so that a test can tell which
  // one is kept.
  const types = ['outbound-rtp', 'inbound-rtp', 'candidate-pair', 'candidate-pair', 'transport'];
  const reports = types.map((type, at) => [String(at), { id: `${id} ${at}`, type }] as const);
  return {
    track: new FakeTrack({ kind, id }),
    getStats: vi.fn(async () => new Map(reports)),
    // Two sources, of which the result is expected to hold just the first.
    getSynchronizationSources: () => [{ source: 1 }, { source: 2 }],
  };
}

type Source = ReturnType<typeof createSource>;

function createReader(senders: Source[], receivers: Source[], streams: RemoteStreams = {}) {
  // Only these two methods of a connection are needed here, hence the cast.
  const connection = { getSenders: () => senders, getReceivers: () => receivers } as unknown as RTCPeerConnection;
  const reader = new StatsPeerConnection(() => streams);
  const collected = vi.fn();
  const stopped = vi.fn();
  reader.on('collected', collected);
  reader.on('stopped', stopped);
  return { collected, connection, reader, stopped };
}

// Of the senders, the first video is the camera and the second the screen. Among the receivers the
// presentation deliberately comes first, yet it must end up as `secondVideo`, because the streams
// decide there and not the order. The additional reports are those of the audio source on either
// side, and of the two candidate pairs the later one, number 3, is kept.
test('each report finds its place: by order what is sent, by stream what is received', async () => {
  const presentation = createSource('video', 'presentation');
  const room = createSource('video', 'room');
  const { collected, connection, reader } = createReader(
    [createSource('video', 'camera'), createSource('audio', 'microphone'), createSource('video', 'screen')],
    [presentation, createSource('audio', 'sound'), room],
    {
      mainStream: new FakeStream([room.track]).asStream(),
      contentedStream: new FakeStream([presentation.track]).asStream(),
    },
  );
  reader.start(() => connection);
  // The first reading comes one full interval after the start, not at once.
  await vi.advanceTimersByTimeAsync(1000);
  expect(collected).toHaveBeenCalledWith({
    outbound: expect.objectContaining({
      audio: expect.objectContaining({ outboundRtp: { id: 'microphone 0', type: 'outbound-rtp' } }),
      video: expect.objectContaining({ outboundRtp: { id: 'camera 0', type: 'outbound-rtp' } }),
      secondVideo: expect.objectContaining({ outboundRtp: { id: 'screen 0', type: 'outbound-rtp' } }),
      additional: expect.objectContaining({ candidatePair: { id: 'microphone 3', type: 'candidate-pair' } }),
    }),
    inbound: expect.objectContaining({
      video: expect.objectContaining({
        inboundRtp: { id: 'room 1', type: 'inbound-rtp' },
        synchronizationSources: { trackIdentifier: 'room', item: { source: 1 } },
      }),
      secondVideo: expect.objectContaining({ inboundRtp: { id: 'presentation 1', type: 'inbound-rtp' } }),
      additional: expect.objectContaining({ transport: { id: 'sound 4', type: 'transport' } }),
    }),
  });
});

// With no streams known, the only video receiver still counts as the main video. With no audio
// receiver either, the additional reports are taken from the video, hence `room 4`. Sides without
// a source become empty objects, not undefined.
test('a call that only receives pictures has nothing else to tell', async () => {
  const { collected, connection, reader } = createReader([], [createSource('video', 'room')]);
  reader.start(() => connection);
  await vi.advanceTimersByTimeAsync(1000);
  const [{ inbound, outbound }] = collected.mock.calls[0]!;
  expect([inbound.video.inboundRtp.id, inbound.additional.transport.id]).toEqual(['room 1', 'room 4']);
  expect(inbound.audio).toEqual({ synchronizationSources: {} });
  expect(outbound).toEqual({ audio: {}, video: {}, secondVideo: {}, additional: {} });
});

test('readings go on until they are stopped, and one under way is dropped', async () => {
  const sound = createSource('audio', 'sound');
  const { collected, connection, reader, stopped } = createReader([], [sound]);
  reader.start(() => connection);
  await vi.advanceTimersByTimeAsync(3000);
  expect(collected).toHaveBeenCalledTimes(3);
  // The fourth reading never settles, so the stop finds it under way. That makes four calls of
  // `getStats` but only three `collected` events, and ten more seconds add neither.
  sound.getStats.mockReturnValueOnce(new Promise(() => {}));
  await vi.advanceTimersByTimeAsync(1000);
  reader.stop({ reason: 'call-ended' });
  await vi.advanceTimersByTimeAsync(10_000);
  expect([collected.mock.calls.length, sound.getStats.mock.calls.length]).toEqual([3, 4]);
  expect(stopped).toHaveBeenCalledWith({ reason: 'call-ended' });
});

// The connection is missing at the first reading. Five seconds would have room for several more,
// but the error is told once and nothing stays requested. A new start then works as usual, even on
// a connection without any senders or receivers.
test('a failed reading is the last one until the next start', async () => {
  const { collected, connection, reader } = createReader([], []);
  const onError = vi.fn();
  reader.start(() => undefined, { onError });
  await vi.advanceTimersByTimeAsync(5000);
  expect(onError.mock.calls).toEqual([[new Error('failed to collect statistics: peerConnection is not defined')]]);
  expect(reader.requested).toBe(false);
  reader.start(() => connection);
  await vi.advanceTimersByTimeAsync(1000);
  expect(collected).toHaveBeenCalledTimes(1);
});

// The limits themselves still belong to the shorter pause: 16 ms keeps one second, and only more
// than 16, 32 or 48 ms adds another.
test.each([
  [16, 1000],
  [20, 2000],
  [33, 3000],
  [49, 4000],
])('after a reading of %d ms the next one follows in %d ms', (elapsed, interval) => {
  expect(resolveNextInterval(elapsed)).toBe(interval);
});
