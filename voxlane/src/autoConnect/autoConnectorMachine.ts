/*
 * Runs the cycle of disconnecting, attempting, pausing and monitoring as an XState machine, and
 * leaves the actual work to the dependencies it is given. A restart stores its parameters in the
 * context and passes the gate, which either lets an attempt through or, at the limit, hands over
 * to the telephony check. A failed attempt goes to the pause and back to the gate, unless a guard
 * finds the error final. Stops and restarts share the disconnecting state, and afterDisconnect in
 * the context remembers which of the two comes next.
 */
import { isCancelError, isNotActualError } from '@pelora/async';
import { isDelayCanceledError } from '@pelora/timeout-requester';
import { assign, fromPromise, setup } from 'xstate';

import { isNotReadyForConnectionError } from '../connection/notReadyError';
import { createConnectorLogger } from '../logger';
import type { AutoConnectorContext, AutoConnectParameters } from './autoConnectorStatus';

const log = createConnectorLogger('AutoConnectorManager: createAutoConnectorMachineSetup');

/**
 * AUTO.STOP and AUTO.RESTART are handled in every state, so they can be sent at any time.
 * TELEPHONY.RESULT counts only in telephonyChecking; a result that arrives after the machine has
 * moved on is ignored.
 */
export type AutoConnectorMachineEvent =
  | { type: 'AUTO.STOP' }
  | { type: 'AUTO.RESTART'; parameters: AutoConnectParameters }
  | { type: 'TELEPHONY.RESULT'; outcome: 'stillConnected' };

export type TerminalOutcome = Pick<AutoConnectorContext, 'stopReason' | 'lastError'>;

/** The work that the machine orders. What throws in an action would end the machine, so none of these may. */
export type AutoConnectorMachineDependencies = {
  shouldDisconnectBeforeAttempt(): boolean;
  hasLimitReached(): boolean;
  canRetryOnError(error: unknown): boolean;
  stopConnectionFlow(): Promise<void>;
  connect(parameters: AutoConnectParameters): Promise<unknown>;
  /**
   * When it resolves, the machine returns to the gate, where the limit is tested again. A
   * rejection ends the attempts, as cancelled or as failed depending on the error.
   */
  delayBetweenAttempts(): Promise<void>;
  beforeAttempt(): void;
  beforeConnectAttempt(): void;
  onLimitReached(parameters: AutoConnectParameters): void;
  onConnectSucceeded(parameters: AutoConnectParameters): void;
  onTelephonyStillConnected(): void;
  emitTerminalOutcome(outcome: TerminalOutcome): void;
};

/** The error with which an actor has ended. */
function errorOf(event: object): unknown {
  // Only events of a rejected actor carry an error. For others the result is undefined, which
  // assignOutcome would then store as lastError.
  return 'error' in event ? event.error : undefined;
}

/** Logs each step by name, with what came of it. */
function named<Result>(name: string, result: Result): Result {
  // The result is logged as it is, which is why assignRestart sets the parameters outside its call
  // of this function.
  log(name, result);
  return result;
}

/**
 * Shared by the states that may have something to tear down. Both events go through disconnecting,
 * so no new attempt begins beside an old connection; idle and disconnecting have handlers of their
 * own.
 */
const interruptible = {
  'AUTO.STOP': { target: 'disconnecting', actions: 'assignStop' },
  'AUTO.RESTART': { target: 'disconnecting', actions: 'assignRestart' },
} as const;

/**
 * The params become the stopReason. These actions belong to the transition and so run before the
 * entry of errorTerminal, which reads the reason and the error back from the context.
 */
const halted = { type: 'assignOutcome', params: 'halted' } as const;
const cancelled = { type: 'assignOutcome', params: 'cancelled' } as const;
const failed = { type: 'assignOutcome', params: 'failed' } as const;

/** The order of all that keeps a connection up. Leaving a state gives up what runs in it. */
export function createAutoConnectorMachine(dependencies: AutoConnectorMachineDependencies) {
  return setup({
    types: { context: {} as AutoConnectorContext, events: {} as AutoConnectorMachineEvent },
    actors: {
      stopConnectionFlow: fromPromise(async () => {
        // A second AUTO.STOP re-enters disconnecting and starts this anew. An AUTO.RESTART there
        // only rewrites the context, so the running stop finishes first and its onDone then leads
        // to the gate.
        log('stopConnectionFlow');
        await dependencies.stopConnectionFlow();
      }),
      connect: fromPromise(async ({ input: parameters }: { input: AutoConnectParameters | undefined }) => {
        log('connect');
        // Rejects the actor instead of throwing in the machine, so the case takes the same onError
        // path as a failed connection.
        if (!parameters) throw new Error('Auto connector parameters are missing in attemptingConnect state');
        await dependencies.connect(parameters);
      }),
      delayBetweenAttempts: fromPromise(async () => {
        log('delayBetweenAttempts');
        await dependencies.delayBetweenAttempts();
      }),
    },
    guards: {
      // Asked only in idle. When it says no, a restart skips disconnecting and goes straight to
      // the gate.
      shouldDisconnectBeforeAttempt: () =>
        named('shouldDisconnectBeforeAttempt', dependencies.shouldDisconnectBeforeAttempt()),
      isLimitReached: () => named('isLimitReached', dependencies.hasLimitReached()),
      shouldAttemptAfterDisconnect: ({ context }) =>
        named('shouldAttemptAfterDisconnect', context.afterDisconnect === 'attempt'),
      isNotReadyForConnection: ({ event }) =>
        named('isNotReadyForConnection', isNotReadyForConnectionError(errorOf(event))),
      // The guards of onError are tried in order, and the first that holds wins. An error that
      // means "not ready" therefore ends as halted without the retry policy being asked, and
      // isNotActualPromise sees only errors that the policy would retry.
      isNoRetryPolicy: ({ event }) => named('isNoRetryPolicy', !dependencies.canRetryOnError(errorOf(event))),
      isNotActualPromise: ({ event }) => named('isNotActualPromise', isNotActualError(errorOf(event))),
      isWaitRetryCancelled: ({ event }) => {
        const error = errorOf(event);
        // Two kinds of error can mean a cancelled pause, and both lead to the outcome 'cancelled'.
        // Anything else that breaks the pause ends as 'failed'.
        return named('isWaitRetryCancelled', isCancelError(error) || isDelayCanceledError(error));
      },
    },
    actions: {
      assignRestart: assign(({ event }) => ({
        parameters: event.type === 'AUTO.RESTART' ? event.parameters : undefined,
        ...named('assignRestart', {
          afterDisconnect: 'attempt' as const,
          stopReason: undefined,
          lastError: undefined,
        }),
      })),
      assignStop: assign(() =>
        named('assignStop', { afterDisconnect: 'idle' as const, stopReason: undefined, lastError: undefined }),
      ),
      assignOutcome: assign(({ event }, stopReason: NonNullable<TerminalOutcome['stopReason']>) =>
        named('assignOutcome', { stopReason, lastError: errorOf(event) }),
      ),
      // After a failed stop the machine goes to idle whatever afterDisconnect says, so a restart
      // that was waiting for it makes no attempt.
      logStopFailure: ({ event }) => log('auto connector failed to restart connection attempts:', errorOf(event)),
      // Runs on entering the gate, before the limit is tested, so it is also called for the round
      // that the limit then turns away.
      beforeAttempt: () => dependencies.beforeAttempt(),
      beforeConnectAttempt: () => dependencies.beforeConnectAttempt(),
      onLimitReached: ({ context }) => context.parameters && dependencies.onLimitReached(context.parameters),
      onConnectSucceeded: ({ context }) => context.parameters && dependencies.onConnectSucceeded(context.parameters),
      onTelephonyStillConnected: () => dependencies.onTelephonyStillConnected(),
      emitTerminalOutcome: ({ context: { stopReason, lastError } }) =>
        dependencies.emitTerminalOutcome(named('emitTerminalOutcome', { stopReason, lastError })),
    },
  }).createMachine({
    id: 'autoConnector',
    initial: 'idle',
    context: { afterDisconnect: 'idle' },
    states: {
      idle: {
        on: {
          'AUTO.STOP': { target: 'idle' },
          'AUTO.RESTART': [
            { guard: 'shouldDisconnectBeforeAttempt', target: 'disconnecting', actions: 'assignRestart' },
            { target: 'attemptingGate', actions: 'assignRestart' },
          ],
        },
      },
      disconnecting: {
        invoke: {
          src: 'stopConnectionFlow',
          onDone: [{ guard: 'shouldAttemptAfterDisconnect', target: 'attemptingGate' }, { target: 'idle' }],
          onError: { target: 'idle', actions: 'logStopFailure' },
        },
        on: {
          'AUTO.STOP': { target: 'disconnecting', reenter: true, actions: 'assignStop' },
          'AUTO.RESTART': { actions: 'assignRestart' },
        },
      },
      attemptingGate: {
        entry: 'beforeAttempt',
        always: [
          { guard: 'isLimitReached', target: 'telephonyChecking', actions: 'onLimitReached' },
          { target: 'attemptingConnect' },
        ],
        on: interruptible,
      },
      attemptingConnect: {
        entry: 'beforeConnectAttempt',
        invoke: {
          src: 'connect',
          // Read when the state is entered. A restart leaves the state first, so a running attempt
          // keeps the parameters it began with.
          input: ({ context }) => context.parameters,
          onDone: { target: 'connectedMonitoring', actions: 'onConnectSucceeded' },
          onError: [
            { guard: 'isNotReadyForConnection', target: 'errorTerminal', actions: halted },
            { guard: 'isNoRetryPolicy', target: 'errorTerminal', actions: halted },
            { guard: 'isNotActualPromise', target: 'errorTerminal', actions: cancelled },
            { target: 'waitingBeforeRetry' },
          ],
        },
        on: interruptible,
      },
      waitingBeforeRetry: {
        invoke: {
          src: 'delayBetweenAttempts',
          onDone: { target: 'attemptingGate' },
          onError: [
            { guard: 'isWaitRetryCancelled', target: 'errorTerminal', actions: cancelled },
            { target: 'errorTerminal', actions: failed },
          ],
        },
        on: interruptible,
      },
      connectedMonitoring: { on: interruptible },
      telephonyChecking: {
        on: {
          ...interruptible,
          'TELEPHONY.RESULT': { target: 'connectedMonitoring', actions: 'onTelephonyStillConnected' },
        },
      },
      errorTerminal: { entry: 'emitTerminalOutcome', on: interruptible },
    },
  });
}
