/*
 * Holds the state of the microphone test, from `idle` through `preparing` and `recording` to
 * `ready`, `playing` or `failed`. It touches no device: the service reports what happened, and the
 * machine keeps times, waveform and error consistent. `reset` leads from any state to `idle`,
 * whose entry clears the recording. `failed` is reached with or without a recording, and
 * `hasRecording` decides whether it can still be played.
 */
import { assign, setup } from 'xstate';

import { clampResolve } from '@pelora/utils';

import type { AudioInputTestError } from '../contracts';
import type { PlaybackResult } from './AudioOutputTestService';
import { appendWaveformLevel, EMPTY_WAVEFORM, flushWaveformPeak, type WaveformContext } from './waveform';

export const AUDIO_TEST_RECORDING_LIMIT_MS = 60_000;

/**
 * A playback failure has its own event, `failPlayback`, which keeps the recording.
 */
export type RecordingError = Exclude<AudioInputTestError, 'playback-failed'>;

type Recording = WaveformContext & {
  /** The time recorded so far, and afterwards the position of the playback. */
  elapsedMs: number;
  durationMs: number;
  hasRecording: boolean;
  error: AudioInputTestError | undefined;
  /**
   * A `Date.now()` value in milliseconds, set when `recording` is entered.
   */
  startedAt: number;
  /** The recorder was told to stop, and its last data are still to come. */
  isStopping: boolean;
  /**
   * Fixed when a stop is requested. It stays undefined when the recorder ends by itself, and the
   * time is then taken at the finish.
   */
  recordedDurationMs: number | undefined;
};

/** Each version counts the user's wishes of its kind, so that the same wish twice is still a change. */
type Context = Recording & {
  /**
   * These counters are not part of `NO_RECORDING`, so they go on rising across a reset and a
   * repeated test is still seen as new.
   */
  recordingVersion: number;
  playbackVersion: number;
  seekVersion: number;
  playbackVolume: number;
};

export type AudioInputTestEvent =
  | { type: 'prepare' | 'beginRecording' | 'updateRecordingTime' | 'failPlayback' | 'reset' }
  | { type: 'recordLevel'; level: number }
  | { type: 'stopRecording'; level: number | undefined }
  | { type: 'finishRecording'; level: number | undefined }
  | { type: 'failRecording'; error: RecordingError }
  | { type: 'play'; volume: number }
  | { type: 'setPlaybackVolume'; volume: number }
  | { type: 'playbackPositionChanged'; seconds: number }
  | { type: 'seek'; positionMs: number }
  | { type: 'playbackSettled'; result: PlaybackResult };

const NO_RECORDING: Recording = {
  ...EMPTY_WAVEFORM,
  elapsedMs: 0,
  durationMs: 0,
  hasRecording: false,
  error: undefined,
  startedAt: 0,
  isStopping: false,
  recordedDurationMs: undefined,
};

/**
 * The timer may fire late: 61000 ms after the start still counts as 60000.
 */
const recordedTime = ({ startedAt }: Context) => Math.min(AUDIO_TEST_RECORDING_LIMIT_MS, Date.now() - startedAt);

/**
 * Shared by `ready`, `playing` and `failed`. The guard matters in `failed`, which can also be
 * entered without any recording.
 */
const PLAYBACK_CONTROLS = {
  seek: { guard: 'hasRecording', actions: 'seek' },
  setPlaybackVolume: { guard: 'hasRecording', actions: 'setPlaybackVolume' },
  failPlayback: { guard: 'hasRecording', target: 'failed', actions: 'failPlayback' },
} as const;
/**
 * Offered in `ready` and `failed`, so a failed playback can be tried again. In `playing` it is
 * missing, and a second `play` changes nothing.
 */
const PLAY = { guard: 'hasRecording', target: 'playing', actions: 'play' } as const;
/**
 * The order is needed: `clearRecording` also sets `error` to undefined, so it would wipe the new
 * error if it came second.
 */
const FAIL_RECORDING = { target: 'failed', actions: ['clearRecording', 'failRecording'] } as const;

/**
 * An event that the current state doesn't list is ignored, such as `prepare` outside `idle` or a
 * late `recordLevel` in `ready`. Playback positions arrive in seconds and are kept in milliseconds
 * within the duration, so 1.5 becomes 1500. Of the playback results only `failed` leads to
 * `failed`; the others return to `ready` at position 0.
 */
export const audioInputTestMachine = setup({
  types: { context: {} as Context, events: {} as AudioInputTestEvent },
  guards: {
    // Once a stop is requested, later ticks and a second stop are ignored, so time and waveform
    // stand still until the last data are in.
    isRecordingActive: ({ context }) => !context.isStopping,
    hasRecording: ({ context }) => context.hasRecording,
  },
  actions: {
    clearRecording: assign(() => NO_RECORDING),
    failRecording: assign(({ event }) => (event.type === 'failRecording' ? { error: event.error } : {})),
    play: assign(({ context, event }) =>
      event.type === 'play'
        ? { playbackVersion: context.playbackVersion + 1, playbackVolume: event.volume, error: undefined }
        : {},
    ),
    seek: assign(({ context, event }) =>
      event.type === 'seek' ? { elapsedMs: event.positionMs, seekVersion: context.seekVersion + 1 } : {},
    ),
    setPlaybackVolume: assign(({ event }) =>
      event.type === 'setPlaybackVolume' ? { playbackVolume: event.volume } : {},
    ),
    resetPlaybackPosition: assign({ elapsedMs: 0, error: undefined }),
    failPlayback: assign({ elapsedMs: 0, error: 'playback-failed' }),
  },
}).createMachine({
  id: 'microphone-self-test',
  context: { ...NO_RECORDING, recordingVersion: 0, playbackVersion: 0, seekVersion: 0, playbackVolume: 1 },
  initial: 'idle',
  on: { reset: { target: '.idle', reenter: true } },
  states: {
    idle: {
      entry: 'clearRecording',
      on: {
        prepare: {
          target: 'preparing',
          actions: assign(({ context }) => ({ recordingVersion: context.recordingVersion + 1 })),
        },
      },
    },
    preparing: {
      on: {
        beginRecording: { target: 'recording', actions: assign(() => ({ startedAt: Date.now() })) },
        failRecording: FAIL_RECORDING,
      },
    },
    recording: {
      on: {
        updateRecordingTime: {
          guard: 'isRecordingActive',
          actions: assign(({ context }) => ({ elapsedMs: recordedTime(context) })),
        },
        recordLevel: {
          guard: 'isRecordingActive',
          actions: assign(({ context, event }) => appendWaveformLevel(context, event.level)),
        },
        stopRecording: {
          guard: 'isRecordingActive',
          actions: assign(({ context, event }) => {
            // Taken once, so that both fields agree. With a stop at 4200 ms and the last data at
            // 4350 ms, the duration stays 4200.
            const elapsedMs = recordedTime(context);
            return {
              ...flushWaveformPeak(context, event.level),
              isStopping: true,
              recordedDurationMs: elapsedMs,
              elapsedMs,
            };
          }),
        },
        finishRecording: {
          target: 'ready',
          actions: assign(({ context, event }) => ({
            ...(context.isStopping ? {} : flushWaveformPeak(context, event.level)),
            durationMs: context.recordedDurationMs ?? recordedTime(context),
            elapsedMs: 0,
            hasRecording: true,
            isStopping: false,
          })),
        },
        failRecording: FAIL_RECORDING,
      },
    },
    ready: { on: { ...PLAYBACK_CONTROLS, play: PLAY, failRecording: FAIL_RECORDING } },
    playing: {
      on: {
        ...PLAYBACK_CONTROLS,
        playbackPositionChanged: {
          actions: assign(({ context, event }) => ({
            elapsedMs: clampResolve(0, context.durationMs)(event.seconds * 1000),
          })),
        },
        playbackSettled: [
          { guard: ({ event }) => event.result === 'failed', target: 'failed', actions: 'failPlayback' },
          { target: 'ready', actions: 'resetPlaybackPosition' },
        ],
      },
    },
    failed: { on: { ...PLAYBACK_CONTROLS, play: PLAY } },
  },
});
