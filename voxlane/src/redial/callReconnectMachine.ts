/*
 * Decides when a broken call is placed again, while the work itself is left to the dependencies
 * passed in. A network failure leads from armed to evaluating, which picks the end, a pause or a
 * wait for the connection; the pause leads to an attempt, and that back to armed or evaluating.
 * The context holds what the events report, among it an attempt number. The limit is checked
 * against a separate count kept by the dependencies, so a new series has to reset both.
 */
import { isCancelError } from '@pelora/async';
import { isDelayCanceledError } from '@pelora/timeout-requester';
import { assign, fromPromise, setup } from 'xstate';

import type { CallEnd } from '../bus/callEvents';
import type { CallReconnectEvents } from '../bus/callReconnectEvents';
import type { EventSet } from '../bus/eventSet';
import type { CallParameters } from '../calls/callParameters';
import { createConnectorLogger } from '../logger';

const log = createConnectorLogger('CallReconnectMachine');

/** One attempt to place a broken call again. */
export type RedialAttempt = {
  /** Aborted when the attempt is given up before its call is placed; no event of a call tells of that. */
  signal: AbortSignal;
  /** Resolves when the call is up, and rejects in every other case. */
  outcome: Promise<RTCPeerConnection>;
};

export type CallReconnectParameters = {
  /** Who is called, for those who show it. */
  number?: string;
  /** Asked anew for each attempt. */
  getCallParameters: (attempt: RedialAttempt) => CallParameters | Promise<CallParameters>;
};

type CallReconnectContext = {
  parameters?: CallReconnectParameters;
  /** Attempts since the call was last up. */
  attempt: number;
  /**
   * Written by assignDelay on the way into backoff, which takes it as its input.
   */
  nextDelayMs: number;
  /**
   * Set on the way into errorTerminal only; a failed attempt that may be repeated leaves it alone.
   */
  lastError?: unknown;
  lastFailureCause?: CallEnd['cause'];
  cancelledReason?: string;
};

/**
 * An event for which the current state and the root have no transition is dropped. RECONNECT.FORCE
 * therefore acts only in limitReached and errorTerminal, and CALL.FAILED only in armed.
 */
export type CallReconnectMachineEvent =
  | { type: 'RECONNECT.ARM'; parameters: CallReconnectParameters }
  | { type: 'RECONNECT.DISARM'; reason: string }
  | { type: 'RECONNECT.FORCE' }
  /** Too much time has passed since the call broke. */
  | { type: 'RECONNECT.EXPIRE' }
  | { type: 'CALL.FAILED'; event: CallEnd }
  | { type: 'CALL.ENDED'; event?: CallEnd }
  | { type: 'CONN.CONNECTED' }
  | { type: 'CONN.DISCONNECTED' };

/** The work that the machine orders. What throws in an action would end the machine, so none of these may. */
export type CallReconnectMachineDependencies = {
  emit: EventSet<CallReconnectEvents>['trigger'];
  delayBeforeAttempt(ms: number): Promise<void>;
  waitSignalingReady(): Promise<void>;
  /**
   * How it rejects decides what follows: a cancellation leads to armed, a final error to
   * errorTerminal, and any other to evaluating.
   */
  performAttempt(parameters: CallReconnectParameters): Promise<unknown>;
  isNetworkFailure(end: CallEnd): boolean;
  canRetryOnError(error: unknown): boolean;
  isSignalingReady(): boolean;
  hasLimitReached(): boolean;
  /**
   * Counts from 1: the first attempt of a series asks with 1, not 0.
   */
  computeNextDelayMs(attempt: number): number;
  getWaitSignalingTimeoutMs(): number;
  registerAttemptStart(): void;
  registerAttemptFinish(): void;
  resetAttemptsState(): void;
  /**
   * May also be called from outside the machine. A running pause or attempt then ends with a
   * cancel error, which leads back to armed and not to idle.
   */
  cancelAll(): void;
};

/**
 * The undefined values are needed, because assign merges: a key left out here would keep its value
 * from the last series.
 */
const FRESH_SERIES = { attempt: 0, nextDelayMs: 0, lastError: undefined, lastFailureCause: undefined };

/** The error with which an actor has ended. */
function errorOf(event: object): unknown {
  return 'error' in event ? event.error : undefined;
}

/**
 * Stands first in the lists that use it, since the first transition whose guard passes is taken.
 * Behind an unguarded one it would not be reached.
 */
const giveUp = { guard: 'hasLimitReached', target: 'limitReached', actions: 'tellLimit' } as const;
/**
 * The delay is assigned first because tellScheduled reads it from the context.
 */
const schedule = { target: 'backoff', actions: ['assignDelay', 'tellScheduled'] } as const;
const waitForSignaling = { target: 'waitingSignaling', actions: 'tellWaiting' } as const;
/**
 * cancelAll resets the count of the dependencies but not the attempt number in the context, so
 * tellLimit can still report how many attempts were made.
 */
const expire = { target: 'limitReached', actions: ['cancelAll', 'tellLimit'] } as const;
/**
 * The reason has to be in the context before tellDisarmed reads it. The target is left to the user
 * of this constant, as the root needs '.idle' and a state 'idle'.
 */
const disarm = { actions: ['cancelAll', 'assignDisarmed', 'tellDisarmed'] } as const;
/**
 * Both counts go back to zero before evaluating is entered; otherwise its first guard would find
 * the old limit still reached and end the new series at once.
 */
const force = { target: 'evaluating', actions: ['resetAttempts', 'assignFreshSeries'] } as const;

/** When a broken call is placed again, and when no more. Leaving a state gives up what runs in it. */
export function createCallReconnectMachine(dependencies: CallReconnectMachineDependencies) {
  // Called without its object from here on, so it must not rely on this. The other dependencies
  // are called on their object.
  const { emit } = dependencies;
  return setup({
    types: { context: {} as CallReconnectContext, events: {} as CallReconnectMachineEvent },
    actors: {
      delayBeforeAttempt: fromPromise(async ({ input: ms }: { input: number }) => {
        log('delayBeforeAttempt');
        await dependencies.delayBeforeAttempt(ms);
      }),
      waitSignalingReady: fromPromise(async () => {
        log('waitSignalingReady');
        await dependencies.waitSignalingReady();
      }),
      performAttempt: fromPromise(async ({ input: parameters }: { input: CallReconnectParameters | undefined }) => {
        log('performAttempt');
        // The context type allows missing parameters. The throw rejects the actor, so it is
        // handled by onError like a failed attempt.
        if (!parameters) throw new Error('CallReconnect parameters missing in attempting state');
        await dependencies.performAttempt(parameters);
      }),
    },
    guards: {
      isNetworkFailure: ({ event }) => event.type === 'CALL.FAILED' && dependencies.isNetworkFailure(event.event),
      hasLimitReached: () => dependencies.hasLimitReached(),
      isSignalingReady: () => dependencies.isSignalingReady(),
      // Asked before isFinalError, so that a cancellation is not judged as a failure and isn't
      // reported as one.
      isCancelled: ({ event }) => isCancelError(errorOf(event)) || isDelayCanceledError(errorOf(event)),
      isFinalError: ({ event }) => !dependencies.canRetryOnError(errorOf(event)),
    },
    actions: {
      cancelAll: () => {
        // The reset comes after the work is cancelled and also ends a running attempt, so
        // 'status-changed' is told before 'disarmed' or 'limit-reached'.
        dependencies.cancelAll();
        dependencies.resetAttemptsState();
      },
      resetAttempts: () => dependencies.resetAttemptsState(),
      registerStart: () => dependencies.registerAttemptStart(),
      registerFinish: () => dependencies.registerAttemptFinish(),
      assignArmed: assign(({ event }) => ({
        ...FRESH_SERIES,
        parameters: event.type === 'RECONNECT.ARM' ? event.parameters : undefined,
        cancelledReason: undefined,
      })),
      assignDisarmed: assign(({ event }) => ({
        ...FRESH_SERIES,
        parameters: undefined,
        cancelledReason: event.type === 'RECONNECT.DISARM' ? event.reason : 'disarm',
      })),
      assignFreshSeries: assign(FRESH_SERIES),
      assignFailure: assign(({ event }) => ({
        lastFailureCause: event.type === 'CALL.FAILED' ? event.event.cause : undefined,
      })),
      assignDelay: assign(({ context }) => ({ nextDelayMs: dependencies.computeNextDelayMs(context.attempt + 1) })),
      assignNextAttempt: assign(({ context }) => ({ attempt: context.attempt + 1 })),
      assignError: assign(({ event }) => ({ lastError: errorOf(event) })),
      tellArmed: () => emit('armed', {}),
      // One disarming sends two events, the second with the reason. Where a call's end caused it,
      // the reason is 'disarm'. In idle the empty transition for RECONNECT.DISARM hides the one of
      // the root, so nothing is told there.
      tellDisarmed: ({ context: { cancelledReason: reason = 'disarm' } }) => {
        emit('disarmed', {});
        emit('cancelled', { reason });
      },
      tellFailure: ({ event, context: { attempt } }) => {
        if (event.type !== 'CALL.FAILED') return;
        // The attempt number is 0 after a success or a new arming. After a cancelled attempt it
        // stays, so a failure that follows the cancelled attempt 1 reports 1 and schedules 2.
        const { cause, originator } = event.event;
        emit('failure-detected', { cause, originator, attempt });
      },
      // The number goes up only on entry to attempting, so the coming attempt is one ahead: with 0
      // in the context, attempt 1 is announced.
      tellScheduled: ({ context }) =>
        emit('attempt-scheduled', { attempt: context.attempt + 1, delayMs: context.nextDelayMs }),
      tellWaiting: () => emit('waiting-signaling', { timeoutMs: dependencies.getWaitSignalingTimeoutMs() }),
      tellStarted: ({ context: { attempt } }) => emit('attempt-started', { attempt }),
      tellSucceeded: ({ context: { attempt } }) => emit('attempt-succeeded', { attempt }),
      tellFailed: ({ event, context: { attempt } }) => emit('attempt-failed', { attempt, error: errorOf(event) }),
      // Reached by the count, by the sleep check behind the same guard, or by RECONNECT.EXPIRE, so
      // the number told may be below the configured limit.
      tellLimit: ({ context: { attempt: attempts } }) => {
        emit('limit-reached', { attempts });
        emit('terminal', { reason: 'limit-reached', attempts });
      },
      tellError: ({ event }) => emit('terminal', { reason: 'error-terminal', error: errorOf(event) }),
    },
  }).createMachine({
    id: 'callReconnect',
    initial: 'idle',
    context: { attempt: 0, nextDelayMs: 0 },
    on: {
      'RECONNECT.ARM': { target: '.armed', actions: ['cancelAll', 'assignArmed', 'tellArmed'] },
      'RECONNECT.DISARM': { target: '.idle', ...disarm },
    },
    states: {
      idle: { on: { 'RECONNECT.DISARM': {} } },
      armed: {
        on: {
          'CALL.FAILED': {
            guard: 'isNetworkFailure',
            target: 'evaluating',
            actions: ['assignFailure', 'tellFailure'],
          },
          'CALL.ENDED': { target: 'idle', ...disarm },
        },
      },
      evaluating: {
        always: [giveUp, { guard: 'isSignalingReady', ...schedule }, waitForSignaling],
      },
      backoff: {
        invoke: {
          src: 'delayBeforeAttempt',
          // Evaluated on entry, after the actions of the transition, so it sees the delay just
          // assigned.
          input: ({ context }) => context.nextDelayMs,
          onDone: [giveUp, { target: 'attempting' }],
          onError: 'armed',
        },
        on: { 'CONN.DISCONNECTED': waitForSignaling, 'RECONNECT.EXPIRE': expire },
      },
      waitingSignaling: {
        invoke: {
          src: 'waitSignalingReady',
          onDone: [giveUp, schedule],
          onError: [
            { guard: 'isCancelled', target: 'armed' },
            { target: 'errorTerminal', actions: ['assignError', 'tellError'] },
          ],
        },
        on: { 'CONN.CONNECTED': [giveUp, schedule], 'RECONNECT.EXPIRE': expire },
      },
      attempting: {
        entry: ['assignNextAttempt', 'registerStart', 'tellStarted'],
        invoke: {
          src: 'performAttempt',
          input: ({ context }) => context.parameters,
          onDone: {
            target: 'armed',
            actions: ['registerFinish', 'tellSucceeded', 'assignFreshSeries', 'resetAttempts'],
          },
          onError: [
            { guard: 'isCancelled', target: 'armed', actions: 'registerFinish' },
            {
              guard: 'isFinalError',
              target: 'errorTerminal',
              actions: ['registerFinish', 'tellFailed', 'assignError', 'tellError'],
            },
            { target: 'evaluating', actions: ['registerFinish', 'tellFailed'] },
          ],
        },
        on: { 'CALL.ENDED': { target: 'idle', ...disarm }, 'RECONNECT.EXPIRE': expire },
      },
      limitReached: { on: { 'RECONNECT.FORCE': force } },
      errorTerminal: { on: { 'RECONNECT.FORCE': force } },
    },
  });
}
