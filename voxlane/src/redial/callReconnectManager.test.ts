/*
 * Runs the redial as a whole, from the break of a call to the next call at the user agent, on fake
 * timers. A helper builds an armed redial whose first call is up; the tests break that call, let
 * time pass, and look at the state, the calls placed and the events told. The first call has index
 * 0 at the user agent, so attempt 1 is found at index 1. Time moves in two ways: pass runs the
 * timers that fall due, while sleep only sets the clock forward, as when a computer wakes up.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { CALL_RECONNECT_EVENT_NAMES } from '../bus/callReconnectEvents';
import { CONNECTION_EVENT_NAMES, type ConnectionEvents } from '../bus/connectionEvents';
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { createCall } from '../testing/createCall';
import { CallReconnectManager } from './callReconnectManager';
import type { CallReconnectParameters } from './callReconnectMachine';
import type { CallReconnectOptions } from './callReconnectOptions';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * The async form lets promises settle too, so pass(0) is enough to carry a rejection or an answer
 * to the machine.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** An armed redial with its call up. */
async function createRedial(options: CallReconnectOptions = {}) {
  const call = createCall();
  const { userAgent, callManager, ring } = call;
  // Real events on a fake connection: a test changes isRegistered by hand and triggers the events
  // itself, and neither follows from the other.
  const connection = Object.assign(new EventsFacade(new EventSet<ConnectionEvents>(CONNECTION_EVENT_NAMES)), {
    isRegistered: true,
    getUaProtected: () => userAgent.asUserAgent(),
    getUri: (user: string) => `sip:${user}@server.test`,
  });
  // Without jitter the pauses are exact, 1000 and then 2000 ms. The options of a test come last
  // and can override this.
  const redial = new CallReconnectManager(
    { callManager, connectionManager: connection },
    { jitter: 'none', ...options },
  );
  const told: [name: string, payload: unknown][] = [];
  redial.onRace(CALL_RECONNECT_EVENT_NAMES, (payload, name) => {
    // Left out because it is told for each end that is judged, which would clutter the expected
    // lists.
    if (name !== 'termination-classified') told.push([name, payload]);
  });
  const arm = (getCallParameters: CallReconnectParameters['getCallParameters'] = () => ({ number: '700' })) =>
    redial.arm({ getCallParameters });
  arm();
  const { started, call: first } = await ring();
  first.confirm();
  await started;
  // Drops what the arming has told, so that a test sees only its own events.
  told.length = 0;
  /** Events since the last look. */
  const look = () => told.splice(0);
  const lookAtNames = () => look().map(([name]) => name);
  return { ...call, arm, connection, first, look, lookAtNames, redial };
}

test('a call that the network breaks is placed again until it holds, and then watched as before', async () => {
  const { first, look, redial, userAgent } = await createRedial();
  first.fail('RTP Timeout', 'local');
  expect(redial.state).toBe('backoff');
  // 999 ms and then 1 ms show that the attempt starts at the end of the pause of 1000 ms and not
  // before.
  await pass(999);
  expect(userAgent.calls).toHaveLength(1);
  await pass(1);
  expect([redial.state, userAgent.targets[1]]).toEqual(['attempting', 'sip:700@server.test']);
  userAgent.calls[1]!.fail('RTP Timeout', 'local');
  // The second pause is twice the first.
  await pass(2000);
  userAgent.calls[2]!.confirm();
  await pass(0);
  // A success sets the attempt number back to 0, so the next break would begin again with a pause
  // of 1000 ms.
  expect([redial.state, redial.stateMachine.context.attempt]).toEqual(['armed', 0]);
  expect(look()).toEqual([
    ['failure-detected', { cause: 'RTP Timeout', originator: 'local', attempt: 0 }],
    ['attempt-scheduled', { attempt: 1, delayMs: 1000 }],
    ['status-changed', { isReconnecting: true }],
    ['attempt-started', { attempt: 1 }],
    ['status-changed', { isReconnecting: false }],
    ['attempt-failed', { attempt: 1, error: expect.objectContaining({ cause: 'RTP Timeout' }) as unknown }],
    ['attempt-scheduled', { attempt: 2, delayMs: 2000 }],
    ['status-changed', { isReconnecting: true }],
    ['attempt-started', { attempt: 2 }],
    ['status-changed', { isReconnecting: false }],
    ['attempt-succeeded', { attempt: 2 }],
  ]);

  // The end of a call that is up and was not broken by the network disarms the redial.
  userAgent.calls[2]!.endRemotely();
  expect(look()).toEqual([
    ['disarmed', {}],
    ['cancelled', { reason: 'disarm' }],
  ]);
});

test('after its last attempt the redial rests until it is forced', async () => {
  // The cap of 1000 ms keeps the second pause from doubling, so each round of the loop takes the
  // same time.
  const { first, look, redial, userAgent } = await createRedial({ maxAttempts: 2, maxBackoffMs: 1000 });
  first.fail('RTP Timeout');
  for (const attempt of [1, 2]) {
    await pass(1000);
    userAgent.calls[attempt]!.fail('RTP Timeout');
    // Lets the rejection of the attempt reach the machine before the next round or the check.
    await pass(0);
  }
  expect(redial.state).toBe('limitReached');
  expect(look().slice(-2)).toEqual([
    ['limit-reached', { attempts: 2 }],
    ['terminal', { reason: 'limit-reached', attempts: 2 }],
  ]);
  await pass(60_000);
  redial.forceReconnect();
  // A single event shows two things: nothing was told during the minute of rest, and the numbering
  // starts again at 1.
  expect(look()).toEqual([['attempt-scheduled', { attempt: 1, delayMs: 1000 }]]);
  await pass(1000);
  // The first call, two failed attempts and the forced one.
  expect(userAgent.calls).toHaveLength(4);
});

test('a call waits for its connection, but not for ever', async () => {
  const { arm, connection, first, look, redial, userAgent } = await createRedial();
  first.fail('RTP Timeout');
  // Has to come before the event: the wait looks at this flag first and would end at once if it
  // were still true.
  connection.isRegistered = false;
  connection.events.trigger('disconnected', { socket: {}, error: true });
  // One second short of the default wait of 20 seconds.
  await pass(19_000);
  expect([redial.state, userAgent.calls.length]).toEqual(['waitingSignaling', 1]);
  connection.events.trigger('connected', { socket: {} as never });
  // The return of the connection starts a new pause, not the call itself.
  await pass(1000);
  expect(userAgent.calls).toHaveLength(2);

  // isRegistered is still false, so this failure leads straight to a second wait, which now runs
  // out.
  userAgent.calls[1]!.fail('RTP Timeout');
  await pass(20_000);
  const error = new Error('Wait signaling ready timeout after 20000ms');
  expect([redial.state, look().at(-1)]).toEqual(['errorTerminal', ['terminal', { reason: 'error-terminal', error }]]);
  arm();
  // A new arming leaves errorTerminal without a forced start and clears the old error.
  expect([redial.state, redial.stateMachine.context.lastError]).toEqual(['armed', undefined]);
});

test.each(['fail', 'decline'] as const)('a no of the other side (%s) or a hang-up ends the redial', async (say) => {
  const { arm, callManager, first, lookAtNames, redial, userAgent } = await createRedial();
  first.fail('RTP Timeout');
  await pass(1000);
  lookAtNames();
  userAgent.calls[1]![say]();
  // Checked without letting time pass: the refusal ends the series in the same step, before the
  // rejected attempt could ask for another.
  expect([redial.state, lookAtNames()]).toEqual(['idle', ['status-changed', 'disarmed', 'cancelled']]);
  await pass(60_000);
  expect([redial.state, userAgent.calls.length]).toEqual(['idle', 2]);

  arm();
  // A hang-up by this side also ends a redial that is merely armed.
  await callManager.endCall();
  expect(redial.state).toBe('idle');
});

test('an attempt that is given up while it asks for its parameters places no call', async () => {
  const { arm, first, redial, userAgent } = await createRedial();
  // Replaced once the parameters are asked for, so the test decides when they come.
  let answer = () => {};
  arm(() => new Promise((resolve) => (answer = () => resolve({ number: '700' }))));
  first.fail('RTP Timeout');
  await pass(1000);
  redial.cancelCurrentAttempt();
  await pass(0);
  // Cancelling one attempt leaves the redial armed.
  expect(redial.state).toBe('armed');
  // The answer comes too late: the attempt finds its signal aborted and doesn't start the call.
  answer();
  await pass(0);
  expect(userAgent.calls).toHaveLength(1);
});

test('a spectator is not armed, and nothing is heard of a disarming that changes nothing', async () => {
  const { arm, look, redial, sessionState } = await createRedial();
  redial.disarm('manual');
  sessionState.setCallRoleSpectator({ audioId: '1' });
  look();
  arm();
  // The redial is idle already, so this adds no event; the only one comes from the refused arming.
  redial.disarm();
  expect([redial.state, look()]).toEqual(['idle', [['cancelled', { reason: 'spectator-role' }]]]);
});

type Redial = Awaited<ReturnType<typeof createRedial>>;

/** No timer runs meanwhile. */
const sleep = (minutes: number) => void vi.setSystemTime(Date.now() + minutes * 60_000);

test.each<[moment: string, end: string, run: (redial: Redial, minutes: number) => void]>([
  [
    'before the break is noticed',
    'idle',
    ({ first }, minutes) => {
      // The sleep lies before the failure, so the end of the call is judged as final and no series
      // begins.
      sleep(minutes);
      first.fail('RTP Timeout', 'local');
    },
  ],
  [
    'in the pause before an attempt',
    'limitReached',
    ({ first }, minutes) => {
      // Here the series has begun before the sleep, so it ends in limitReached instead of idle.
      first.fail('RTP Timeout', 'local');
      sleep(minutes);
    },
  ],
  [
    'while the connection is away',
    'limitReached',
    ({ connection, first }, minutes) => {
      // Cleared before the break, so that the redial waits for the connection instead of pausing.
      connection.isRegistered = false;
      first.fail('RTP Timeout', 'local');
      sleep(minutes);
      connection.events.trigger('connected', { socket: {} as never });
    },
  ],
])('a nap %s changes nothing, but after a night nobody is called', async (_moment, end, run) => {
  const napped = await createRedial();
  // Four minutes are still short enough: the second call is placed after the usual pause.
  run(napped, 4);
  await pass(1000);
  expect([napped.redial.state, napped.userAgent.calls.length]).toEqual(['attempting', 2]);

  const slept = await createRedial();
  // Ten hours; a full minute afterwards brings no second call.
  run(slept, 600);
  await pass(60_000);
  expect([slept.redial.state, slept.userAgent.calls.length]).toEqual([end, 1]);
});

test('an attempt that is prepared for a whole night lets go of the camera and ends the redial', async () => {
  const { arm, first, look, userAgent } = await createRedial();
  let isReleased = false;
  arm(({ signal }) => {
    signal.addEventListener('abort', () => (isReleased = true));
    // The clock jumps while the parameters are being prepared and no timer runs in between, so the
    // attempt itself has to notice it after the answer.
    sleep(600);
    return { number: '700' };
  });
  first.fail('RTP Timeout', 'local');
  await pass(1000);
  expect([userAgent.calls.length, isReleased, look().at(-1)]).toEqual([
    1,
    true,
    ['terminal', { reason: 'limit-reached', attempts: 1 }],
  ]);
});

test.each<[server: string, end: string, misbehave: (redial: Redial) => void]>([
  [
    'takes the connection and drops it again',
    'limitReached',
    ({ connection }) => {
      // Each round ends one wait and starts another, so the limit of 20 seconds for a single wait
      // isn't reached. Only the time since the break can end this.
      connection.isRegistered = false;
      connection.events.trigger('connected', { socket: {} as never });
      connection.events.trigger('disconnected', { socket: {}, error: true });
    },
  ],
  [
    'takes the call and sends no media',
    'idle',
    ({ userAgent }) => {
      // The rounds take turns: one confirms the newest call, the next breaks it. Each success
      // resets the count of attempts, so that limit doesn't help either.
      const call = userAgent.calls.at(-1)!;
      if (call.isEstablished()) call.fail('RTP Timeout', 'local');
      else if (!call.isEnded()) call.confirm();
    },
  ],
  ['takes the call and says nothing more', 'limitReached', () => {}],
])('where the server %s, five minutes are enough', async (_server, end, misbehave) => {
  const session = await createRedial();
  const { first, redial, userAgent } = session;
  const endure = async (minutes: number) => {
    for (let seconds = 0; seconds < minutes * 60; seconds += 10) {
      misbehave(session);
      await pass(10_000);
    }
  };
  first.fail('RTP Timeout', 'local');
  await endure(4);
  // After four minutes the redial is still at work; the next step goes to five and a half.
  expect(['idle', 'limitReached']).not.toContain(redial.state);
  await endure(1.5);
  // Taken after the end, so that the hour that follows must not add a call.
  const { length } = userAgent.calls;
  await endure(60);
  expect([redial.state, userAgent.calls.length]).toEqual([end, length]);
  // No call may be left ringing or open when the redial has given up.
  expect(userAgent.calls.filter((call) => !call.isEnded())).toEqual([]);
});

test('a call that has held for a minute, and a redial that is forced, have all their time again', async () => {
  const { first, redial, userAgent } = await createRedial();
  first.fail('RTP Timeout', 'local');
  await pass(4 * 60_000);
  userAgent.calls[1]!.confirm();
  // The call holds for two minutes, so the four minutes before it no longer count. Together with
  // the next four they would be over the five allowed.
  await pass(2 * 60_000);
  userAgent.calls[1]!.fail('RTP Timeout', 'local');
  await pass(4 * 60_000);
  expect(redial.state).toBe('attempting');

  // Completes the fifth minute since the second break.
  await pass(60_000);
  expect(redial.state).toBe('limitReached');
  redial.forceReconnect();
  await pass(4 * 60_000);
  // The first call, one attempt after each of the two breaks, and the forced one.
  expect([redial.state, userAgent.calls.length]).toEqual(['attempting', 4]);
});
