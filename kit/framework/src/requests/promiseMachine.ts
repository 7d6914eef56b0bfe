/*
 * Describes a request as a state machine that keeps the response or the error in its context until
 * an IDLE event clears it. An event that the current state doesn't list changes nothing, so a late
 * RESOLVE in idle is ignored.
 */
import { assign, setup } from 'xstate';

/**
 * These values repeat the event types and state names that the machine spells out, so a rename has
 * to reach both.
 */
export const PROMISE_STATUS = {
  EVENT_IDLE: 'IDLE',
  EVENT_PENDING: 'PENDING',
  EVENT_REJECT: 'REJECT',
  EVENT_RESOLVE: 'RESOLVE',
  STATUS_IDLE: 'idle',
  STATUS_PENDING: 'pending',
  STATUS_REJECTED: 'rejected',
  STATUS_RESOLVED: 'resolved',
} as const;

type PromiseEvent =
  { type: 'IDLE' | 'PENDING' } | { type: 'RESOLVE'; response: unknown } | { type: 'REJECT'; error: unknown };

/** The life of one request. A new one starts only from idle. */
export const promiseMachine = setup({
  types: { context: {} as { response: unknown; error: unknown }, events: {} as PromiseEvent },
}).createMachine({
  id: 'promise',
  context: { response: undefined, error: undefined },
  initial: 'idle',
  states: {
    idle: { on: { PENDING: 'pending' } },
    pending: {
      on: {
        RESOLVE: { target: 'resolved', actions: assign({ response: ({ event }) => event.response }) },
        REJECT: { target: 'rejected', actions: assign({ error: ({ event }) => event.error }) },
      },
    },
    resolved: { on: { IDLE: { target: 'idle', actions: assign({ response: undefined }) } } },
    rejected: { on: { IDLE: { target: 'idle', actions: assign({ error: undefined }) } } },
  },
});
