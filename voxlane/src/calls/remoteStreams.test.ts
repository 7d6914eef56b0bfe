/*
 * Exercises the grouping of received tracks into streams, and the choice of streams for a
 * spectator, on fake tracks and a stubbed MediaStream. Tracks go in through the add helper, which
 * collects the end reports of its track in an array, so a test can end a track and then read what
 * onRemoved was told. The last test puts a filled manager behind a provider and asks for its
 * streams under different content states.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { FakeTrack, stubMediaStream } from '../testing/fakeMedia';
import { type RemovedTrack, RemoteStreamsManager } from './remoteStreamsManager';
import { StreamsManagerProvider } from './streamsManagerProvider';

beforeEach(stubMediaStream);
afterEach(() => void vi.unstubAllGlobals());

/**
 * Without a streamHint the manager has to fall back on the track's own facts. The removed array
 * stays empty until the track ends, as onRemoved is called from the ended handler alone.
 */
function add(manager: RemoteStreamsManager, facts: ConstructorParameters<typeof FakeTrack>[0], streamHint?: string) {
  const track = new FakeTrack(facts);
  const removed: RemovedTrack[] = [];
  const added = manager.addTrack(track.asTrack(), { streamHint, onRemoved: (change) => removed.push(change) });
  return { track, removed, added };
}

test.each([
  { what: 'the announced stream first', facts: { msid: 'm', label: 'l' }, hint: 'h', participantId: 'h' },
  { what: 'then the stream in its settings', facts: { msid: 'm', label: 'l' }, participantId: 'm' },
  { what: 'then its label', facts: { label: 'l' }, participantId: 'l' },
  { what: 'and last itself', facts: { id: 'own' }, participantId: 'own' },
  { what: 'itself also for an empty announcement', facts: { id: 'own', label: 'l' }, hint: '', participantId: 'own' },
])('a track belongs to whom it names: $what', ({ facts, hint, participantId }) => {
  const manager = new RemoteStreamsManager();
  expect(add(manager, facts, hint).added).toEqual({ isAddedTrack: true, isAddedStream: true, participantId });
  expect(manager.getStreams(participantId)).toEqual([manager.mainStream]);
});

test('tracks of one stream come and go together with it', () => {
  const manager = new RemoteStreamsManager();
  const audio = add(manager, { kind: 'audio' }, 'room');
  const video = add(manager, {}, 'room');
  // Same participant but another msid, so the group key differs and a second stream begins.
  const other = add(manager, { msid: 'second' }, 'room');
  expect([video, other].map(({ added }) => added.isAddedStream)).toEqual([false, true]);
  expect(manager.addTrack(video.track.asTrack()).isAddedTrack).toBe(false);
  const [first] = manager.getStreams('room');

  audio.track.end();
  video.track.end();
  expect([audio, video].map(({ removed }) => removed[0]?.isRemovedStream)).toEqual([false, true]);
  expect(manager.getStreams('room')).toHaveLength(1);
  // The group was deleted with its last track, so the same track now opens a new MediaStream.
  manager.addTrack(video.track.asTrack(), { streamHint: 'room' });
  expect(manager.getStreams('room')).not.toContain(first);

  expect(manager.removeStaleTracks('room', [other.track.id])).toBe(true);
  expect(manager.removeStaleTracks('nobody', [])).toBe(false);
  expect(manager.getStreams()).toHaveLength(1);
  manager.reset();
  // The reset has taken the ended listener off, so this end is reported to nobody.
  other.track.end();
  expect([manager.getStreams(), other.removed]).toEqual([[], []]);
});

test('a spectator finds room and presentation by their names', () => {
  const manager = new RemoteStreamsManager();
  const provider = new StreamsManagerProvider(new RemoteStreamsManager(), manager);
  add(manager, {}, 'content_h264');
  add(manager, {}, 'default');
  // The content came first, so taking the first stream for the room would fail below.
  const [content, room] = manager.getStreams();
  const find = (stateInfo: Parameters<typeof provider.getRecvRemoteStreamsManagerTools>[0]['stateInfo']) =>
    provider.getActiveStreamsManagerTools({ isSpectator: true, stateInfo }).getRemoteStreams();
  expect(find({ isAvailable: true, codec: 'H264' })).toEqual({ mainStream: room, contentedStream: content });
  expect(find({ isAvailable: true, codec: 'VP8' }).contentedStream).toBeUndefined();
  expect(find({ isAvailable: false, codec: 'H264' }).contentedStream).toBeUndefined();
});
