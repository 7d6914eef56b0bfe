import { assign, setup } from 'xstate';

import type { ServiceChannelAccessKeys } from './ServiceChannelAuth';

type StatusContext = { accessKeys: ServiceChannelAccessKeys | undefined };

export type StatusEvent =
  | { type: 'EVENT_SET_LOADING' | 'EVENT_SET_NOT_AVAILABLE' | 'EVENT_SET_IDLE' }
  | { type: 'EVENT_SET_AVAILABLE'; accessKeys: ServiceChannelAccessKeys };

/** The keys of the last login stay while the channel logs in again, and a refusal until a login succeeds. */
export const statusMachine = setup({
  types: { context: {} as StatusContext, events: {} as StatusEvent },
}).createMachine({
  id: 'status-auth-service-channel',
  initial: 'IDLE',
  context: { accessKeys: undefined },
  on: {
    EVENT_SET_AVAILABLE: { target: '.AVAILABLE', actions: assign({ accessKeys: ({ event }) => event.accessKeys }) },
  },
  states: {
    IDLE: { on: { EVENT_SET_LOADING: 'LOADING' } },
    LOADING: { on: { EVENT_SET_NOT_AVAILABLE: 'NOT_AVAILABLE' } },
    NOT_AVAILABLE: { on: { EVENT_SET_IDLE: 'IDLE' } },
    AVAILABLE: { on: { EVENT_SET_IDLE: 'IDLE', EVENT_SET_LOADING: 'LOADING' } },
  },
});
