import { createMachine } from 'xstate';

export type ConferenceSettingsEvent =
  'EVENT_SET_INITIAL_LOADING' | 'EVENT_SET_REQUEST_LOADING' | 'EVENT_SET_SUCCESS' | 'EVENT_SET_FAIL';

/** A request that fails leads back to the form too. Only a failed load ends in FAIL. */
export const conferenceSettingsMachine = createMachine({
  id: 'conference-settings',
  initial: 'IDLE',
  states: {
    IDLE: { on: { EVENT_SET_INITIAL_LOADING: 'INITIAL_LOADING' } },
    INITIAL_LOADING: { on: { EVENT_SET_SUCCESS: 'SUCCESS', EVENT_SET_FAIL: 'FAIL' } },
    SUCCESS: { on: { EVENT_SET_REQUEST_LOADING: 'REQUEST_LOADING' } },
    REQUEST_LOADING: { on: { EVENT_SET_SUCCESS: 'SUCCESS' } },
    FAIL: {},
  },
});
