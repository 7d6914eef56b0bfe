/*
 * Lets MobX observers follow an XState actor. Each action sends an event to the actor and then
 * stores the actor's new snapshot, and the views read nothing but that snapshot. The rules for
 * which event is allowed when stay in the machine. The model starts the actor when it is created
 * and stops it before it is destroyed.
 */
import { types } from 'mobx-state-tree';
import { createActor } from 'xstate';

import type { AudioInputTestState } from '../contracts';
import { audioInputTestMachine, type AudioInputTestEvent, type RecordingError } from './audioInputTestMachine';
import type { PlaybackResult } from './AudioOutputTestService';

/** Makes the machine of the microphone test observable. */
export const AudioInputTestModel = types
  .model('AudioInputTest', {})
  .volatile(() => {
    // The actor is not running yet, but its initial snapshot can already be read, so the views
    // work from the beginning.
    const actor = createActor(audioInputTestMachine);
    return { actor, machine: actor.getSnapshot() };
  })
  .views((self) => ({
    get isPreparing(): boolean {
      return self.machine.matches('preparing');
    },
    get isRecording(): boolean {
      return self.machine.matches('recording');
    },
    get isReady(): boolean {
      return self.machine.matches('ready');
    },
    get isPlaying(): boolean {
      return self.machine.matches('playing');
    },
    get isFailed(): boolean {
      return self.machine.matches('failed');
    },
    get isStopping(): boolean {
      return self.machine.context.isStopping;
    },
    // The version numbers and the volume are watched by the playback reaction. A changed number
    // tells it that something was asked for again, even where the state or the position is the
    // same as before.
    get recordingVersion(): number {
      return self.machine.context.recordingVersion;
    },
    get playbackVersion(): number {
      return self.machine.context.playbackVersion;
    },
    get playbackVolume(): number {
      return self.machine.context.playbackVolume;
    },
    get seekVersion(): number {
      return self.machine.context.seekVersion;
    },
    hasPlaybackAvailable(): boolean {
      // A failed test counts as well, so a recording that exists can be tried again after its
      // playback has failed.
      return self.machine.context.hasRecording && (this.isReady || this.isFailed);
    },
    hasSeekAvailable(): boolean {
      // Unlike starting a playback, seeking is also possible while one is running.
      return this.hasPlaybackAvailable() || this.isPlaying;
    },
    getState(): AudioInputTestState {
      const { elapsedMs, durationMs, hasRecording, waveform, error } = self.machine.context;
      return { status: self.machine.value, elapsedMs, durationMs, hasRecording, waveform, error };
    },
  }))
  .actions((self) => {
    function send(event: AudioInputTestEvent): void {
      self.actor.send(event);
      // The actor handles an event before send returns, so the snapshot taken here already
      // contains its effect. A transition that did not come through this function would stay
      // unseen until the next event.
      self.machine = self.actor.getSnapshot();
    }

    return {
      // Both hooks are called by mobx-state-tree itself. Events have an effect only between the
      // two, while the actor runs.
      afterCreate: () => void self.actor.start(),
      beforeDestroy: () => void self.actor.stop(),
      prepare: () => send({ type: 'prepare' }),
      beginRecording: () => send({ type: 'beginRecording' }),
      updateRecordingTime: () => send({ type: 'updateRecordingTime' }),
      recordLevel: (level: number) => send({ type: 'recordLevel', level }),
      stopRecording: (level?: number) => send({ type: 'stopRecording', level }),
      finishRecording: (level?: number) => send({ type: 'finishRecording', level }),
      failRecording: (error: RecordingError) => send({ type: 'failRecording', error }),
      play: (volume: number) => send({ type: 'play', volume }),
      updatePlayback(seconds: number) {
        // A position of NaN or Infinity is dropped here and never reaches the machine. The player
        // reports seconds, whereas seek below takes milliseconds: 2.5 here is 2500 there.
        if (Number.isFinite(seconds)) send({ type: 'playbackPositionChanged', seconds });
      },
      seek: (positionMs: number) => send({ type: 'seek', positionMs }),
      setPlaybackVolume: (volume: number) => send({ type: 'setPlaybackVolume', volume }),
      settlePlayback: (result: PlaybackResult) => send({ type: 'playbackSettled', result }),
      failPlayback: () => send({ type: 'failPlayback' }),
      reset: () => send({ type: 'reset' }),
    };
  });
