/*
 * Mirrors the progress of a microphone test into an observable model for the views. Each new test
 * state enters through `synchronize`, where a small state machine takes it as an event named after
 * the status, and `state` joins status and progress again for reading. The outer model adds
 * playback volume, availability and the preview track, and derives its flags from that single
 * mirrored state, so they can't drift apart from it.
 */
import { initialSnapshot, takeEvent } from '@pelora/framework';
import { type Instance, types } from 'mobx-state-tree';
import { assign, createMachine } from 'xstate';

import type { AudioInputTestState } from '../../media-devices';

type Status = AudioInputTestState['status'];
type Progress = Omit<AudioInputTestState, 'status'>;
type TestEvent = { type: Status; progress: Progress };

/**
 * Feeds both the states and the events of the machine, so a status missing here would have neither
 * and `synchronize` couldn't move to it.
 */
const STATUSES: Status[] = ['idle', 'preparing', 'recording', 'ready', 'playing', 'failed'];

/**
 * The update is merged into the context: a key absent from the event keeps its old value, so an
 * earlier `error` goes away when the event carries `error: undefined`.
 */
const takeProgress = assign<Progress, TestEvent, undefined, TestEvent, never>(({ event }) => event.progress);

/** The devices' store decides what follows on what, so every state leads to every other. */
const projectionMachine = createMachine({
  id: 'microphone-test-projection',
  types: {} as { context: Progress; events: TestEvent },
  initial: 'idle',
  context: { elapsedMs: 0, durationMs: 0, hasRecording: false, error: undefined, waveform: undefined },
  states: Object.fromEntries(STATUSES.map((status) => [status, {}])),
  on: Object.fromEntries(STATUSES.map((status) => [status, { target: `.${status}`, actions: takeProgress }])),
});

const AudioInputTestProjection = types
  .model('AudioInputTestProjection')
  .volatile(() => ({ snapshot: initialSnapshot(projectionMachine) }))
  .views((self) => ({
    get state(): AudioInputTestState {
      return { ...self.snapshot.context, status: self.snapshot.value as Status };
    },
  }))
  .actions((self) => ({
    // A state of `{ status: 'playing', elapsedMs: 500, ... }` becomes the event `playing` with
    // `elapsedMs: 500` in its progress.
    synchronize({ status, ...progress }: AudioInputTestState) {
      self.snapshot = takeEvent(projectionMachine, self.snapshot, { type: status, progress });
    },
  }));

export const AudioInputTestModel = types
  .model('AudioInputTestStore', {
    /** Of the playback, from 0 to 1. */
    volume: 1,
    isAvailable: false,
    audioInputTest: types.optional(AudioInputTestProjection, {}),
  })
  .volatile(() => ({ owner: {}, previewTrack: undefined as MediaStreamTrack | undefined }))
  .views((self) => ({
    get isPreparing() {
      return self.audioInputTest.state.status === 'preparing';
    },
    get isRecording() {
      return self.audioInputTest.state.status === 'recording';
    },
    get isPlaying() {
      return self.audioInputTest.state.status === 'playing';
    },
    // Leaves out 'preparing', so a caller that means the whole run has to ask `isPreparing` as
    // well.
    get isActive() {
      return this.isRecording || this.isPlaying;
    },
    get hasRecording() {
      return self.audioInputTest.state.hasRecording;
    },
  }))
  .actions((self) => ({
    setVolume(volume: number) {
      self.volume = volume;
    },
    setIsAvailable(isAvailable: boolean) {
      self.isAvailable = isAvailable;
    },
    setPreviewTrack(track: MediaStreamTrack | undefined) {
      self.previewTrack = track;
    },
  }));

export type AudioInputTestInstance = Instance<typeof AudioInputTestModel>;
