/*
 * Keeps the status of a request in a React component by using `promiseMachine` as a reducer. Each
 * sent event goes through `takeEvent`, and the snapshot that results is split into the response,
 * the error and four flags. No request is started here: the caller makes it and reports its
 * progress through the send functions.
 */
import { useMemo, useReducer } from 'react';
import type { EventFromLogic, SnapshotFrom } from 'xstate';

import { initialSnapshot, takeEvent } from '../sync/takeEvent';
import { PROMISE_STATUS, promiseMachine } from './promiseMachine';

type PromiseSnapshot = SnapshotFrom<typeof promiseMachine>;

const initialState = initialSnapshot(promiseMachine);
const reduce = (state: PromiseSnapshot, event: EventFromLogic<typeof promiseMachine>): PromiseSnapshot =>
  takeEvent(promiseMachine, state, event);

/** The state of one request that a screen makes by itself. What is sent after the view has gone has no effect. */
export function useRequestState<Response = unknown, Failure = unknown>() {
  const [{ value, context }, send] = useReducer(reduce, initialState);
  // React keeps `send` the same across renders, so the empty list is enough, and the senders can
  // stand in effect dependencies.
  const senders = useMemo(
    () => ({
      sendIdle: () => send({ type: PROMISE_STATUS.EVENT_IDLE }),
      sendPending: () => send({ type: PROMISE_STATUS.EVENT_PENDING }),
      sendResolve: (response: Response) => send({ type: PROMISE_STATUS.EVENT_RESOLVE, response }),
      sendReject: (error: Failure) => send({ type: PROMISE_STATUS.EVENT_REJECT, error }),
    }),
    [],
  );
  return {
    ...senders,
    response: context.response as Response | undefined,
    error: context.error as Failure | undefined,
    isIdle: value === PROMISE_STATUS.STATUS_IDLE,
    isPending: value === PROMISE_STATUS.STATUS_PENDING,
    isResolved: value === PROMISE_STATUS.STATUS_RESOLVED,
    isRejected: value === PROMISE_STATUS.STATUS_REJECTED,
  };
}
