import { createMachine, transition } from 'xstate';

import type { CallType } from '../contracts';

/** A participant can't go to the second stream at once. */
const callTypeMachine = createMachine({
  id: 'status-call-type',
  initial: 'PARTICIPANT_CALL_TYPE',
  states: {
    PARTICIPANT_CALL_TYPE: {
      on: { EVENT_PRESENTATION_MAIN_STREAM_CALL_TYPE: 'PRESENTATION_MAIN_STREAM_CALL_TYPE' },
    },
    PRESENTATION_MAIN_STREAM_CALL_TYPE: {
      on: {
        EVENT_PARTICIPANT_CALL_TYPE: 'PARTICIPANT_CALL_TYPE',
        EVENT_PRESENTATION_SECOND_STREAM_CALL_TYPE: 'PRESENTATION_SECOND_STREAM_CALL_TYPE',
      },
    },
    PRESENTATION_SECOND_STREAM_CALL_TYPE: {
      on: {
        EVENT_PARTICIPANT_CALL_TYPE: 'PARTICIPANT_CALL_TYPE',
        EVENT_PRESENTATION_MAIN_STREAM_CALL_TYPE: 'PRESENTATION_MAIN_STREAM_CALL_TYPE',
      },
    },
  },
});

/** The wanted type, or the current one where no way leads there. */
export function changeCallType(current: CallType, wanted: CallType): CallType {
  const snapshot = callTypeMachine.resolveState({ value: current, context: {} });
  return transition(callTypeMachine, snapshot, { type: `EVENT_${wanted}` })[0].value as CallType;
}
