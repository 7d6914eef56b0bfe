/*
 * Describes recording as a machine with two settled states and a pending state for each direction.
 * A settled state is left only through its pending state, and an outcome event counts only while a
 * change is pending. The views read the state, and the actions send the events.
 */
import type { Instance } from 'mobx-state-tree';
import { createMachine } from 'xstate';

import { createMachineModel } from '../createMachineModel';

/**
 * Either outcome is possible from both pending states: a refused start ends in NOT_RECORDING, a
 * refused stop in RECORDING.
 */
const pending = { on: { EVENT_SET_RECORDING: 'RECORDING', EVENT_SET_NOT_RECORDING: 'NOT_RECORDING' } };

const recordingMachine = createMachine({
  id: 'recording-conference',
  initial: 'NOT_RECORDING',
  states: {
    NOT_RECORDING: { on: { EVENT_SET_PENDING_START_RECORDING: 'PENDING_START_RECORDING' } },
    PENDING_START_RECORDING: pending,
    RECORDING: { on: { EVENT_SET_PENDING_STOP_RECORDING: 'PENDING_STOP_RECORDING' } },
    PENDING_STOP_RECORDING: pending,
  },
});

export const ConferenceRecordingModel = createMachineModel('ConferenceRecording', recordingMachine)
  .views((self) => ({
    // Already false in PENDING_STOP_RECORDING, although the stop may yet be refused.
    get isRecording(): boolean {
      return self.state.matches('RECORDING');
    },
    get isLoading(): boolean {
      return self.state.matches('PENDING_START_RECORDING') || self.state.matches('PENDING_STOP_RECORDING');
    },
  }))
  .actions((self) => ({
    setPendingStartRecording: () => self.send('EVENT_SET_PENDING_START_RECORDING'),
    setPendingStopRecording: () => self.send('EVENT_SET_PENDING_STOP_RECORDING'),
    setRecording: () => self.send('EVENT_SET_RECORDING'),
    setNotRecording: () => self.send('EVENT_SET_NOT_RECORDING'),
  }));

export type ConferenceRecording = Instance<typeof ConferenceRecordingModel>;
