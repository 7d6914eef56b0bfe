/*
 * Runs `IncomingCallManager` against an event set that plays the connection and fake sessions that
 * play the calls. A test triggers `newRTCSession` or lets a session end, then compares up to three
 * views of the same call: the session the manager holds, the state and context of its state
 * machine, and the event names in the order they were told. The cases cover the ways a call stops
 * ringing, calls that overlap or outlast the connection, and what happens to the caller's text
 * before it is handed out.
 */
import { expect, test } from 'vitest';

import { CONNECTION_EVENT_NAMES, type ConnectionEvents } from '../bus/connectionEvents';
import { EventSet } from '../bus/eventSet';
import { INCOMING_CALL_EVENT_NAMES } from '../bus/incomingCallEvents';
import { FakeServerCall } from '../testing/fakeServerCall';
import { createRequest } from '../testing/createRequest';
import { IncomingCallManager } from './incomingCallManager';

function createManager() {
  const connectionEvents = new EventSet<ConnectionEvents>(CONNECTION_EVENT_NAMES);
  const manager = new IncomingCallManager(connectionEvents);
  const told: string[] = [];
  for (const name of INCOMING_CALL_EVENT_NAMES) manager.on(name, () => told.push(name));
  // `null` means no user part, since an explicit `undefined` would bring in the default '700'.
  const ring = (user: string | null = '700') => {
    const call = new FakeServerCall();
    call.remote_identity.uri.user = user ?? undefined;
    const request = createRequest({}, 'INVITE');
    connectionEvents.trigger('newRTCSession', { originator: 'remote', session: call.asSession(), request });
    return call;
  };
  return { connectionEvents, manager, ring, told };
}

const caller = { displayName: 'Ann_B', host: 'server.test', incomingNumber: '700' };

test('a call rings until it is answered', () => {
  const { manager, ring, told } = createManager();
  const call = ring();
  expect(manager.remoteCallerData).toEqual({ ...caller, rtcSession: call });
  expect(manager.extractIncomingRTCSession()).toBe(call);
  expect([manager.isAvailableIncomingCall, manager.stateMachine.state]).toEqual([false, 'incoming:consumed']);
  // An end after the call was taken adds no event: `extractIncomingRTCSession` has removed the
  // `ended` listener by then.
  call.endRemotely();
  expect(told).toEqual(['ringing']);
  expect(manager.stateMachine.context).toEqual({ remoteCallerData: caller, lastReason: 'incoming:consumed' });
  expect(() => manager.extractIncomingRTCSession()).toThrow('No incomingRTCSession');

  ring('800');
  expect(manager.stateMachine.context).toEqual({
    remoteCallerData: { ...caller, incomingNumber: '800' },
    lastReason: undefined,
  });
});

test("the caller's name and number can't turn the direction of the text", () => {
  const { manager, ring } = createManager();
  // The name is set after `ring` has returned and still shows up, because `remoteCallerData` reads
  // the session anew on each access. U+202E is the right-to-left override, which makes the text
  // after it display backwards.
  ring('\u202E700').remote_identity.display_name = 'Ann \u202EnaM';
  expect(manager.remoteCallerData).toMatchObject({ displayName: 'Ann naM', incomingNumber: '700' });
});

test("a caller's number names no other server", () => {
  const { manager, ring } = createManager();
  ring('boss@evil.example');
  expect(manager.remoteCallerData?.incomingNumber).toBe('boss%40evil.example');
  ring('https://evil.example/?a=');
  expect(manager.remoteCallerData?.incomingNumber).toBe('https%3A%2F%2Fevil.example%2F%3Fa=');
});

// Both end as an empty user part, `null` from the start and U+202E once the mark is removed, and
// an empty one falls back to the host.
test.each([null, '\u202E'])('a caller with the user part %j is known by the host', (user) => {
  const { manager, ring } = createManager();
  ring(user);
  expect(manager.stateMachine.remoteCallerData?.incomingNumber).toBe('server.test');
});

test('a declined call is over for both sides', async () => {
  const { manager, ring, told } = createManager();
  const call = ring();
  await manager.declineToIncomingCall();
  // `terminatedIncomingCall` comes through the `failed` listener, which outlives the decline, yet
  // the state stays `incoming:declined`.
  expect([call.endStatus, manager.stateMachine.state]).toEqual([487, 'incoming:declined']);
  expect(told).toEqual(['ringing', 'declinedIncomingCall', 'terminatedIncomingCall']);
  await expect(manager.declineToIncomingCall()).rejects.toThrow('No incomingRTCSession');
  const next = ring();
  await manager.busyIncomingCall();
  expect(next.endStatus).toBe(486);
});

test('a call that the server takes back says why', async () => {
  const { manager, ring } = createManager();
  const failed = manager.wait('failedIncomingCall');
  const message = createRequest({ 'X-PELORA-DISCONNECT-CAUSE': ' 1001 ' }, 'CANCEL');
  ring().emit('failed', { originator: 'remote', cause: 'Canceled', message });
  expect((await failed).disconnectCause).toEqual({ raw: ' 1001 ', code: 1001, key: 'P2P_NO_ANSWER' });
  expect([manager.isAvailableIncomingCall, manager.stateMachine.lastReason]).toEqual([false, 'incoming:failed']);
});

// A SIP cause of 200 means that the call was taken elsewhere, also as the second reason in one
// header and with a space before the semicolon. In the last row 200 stands only in the text, so
// the cause 487 counts.
test.each([
  ['SIP;cause=200;text="Call completed elsewhere"', 'incoming:consumed'],
  ['Q.850;cause=26, SIP ;cause=200', 'incoming:consumed'],
  ['SIP;cause=487;text="200"', 'incoming:failed'],
])('a call that is taken back with the reason %s', (reason, state) => {
  const { manager, ring } = createManager();
  ring().emit('failed', {
    originator: 'remote',
    cause: 'Canceled',
    message: createRequest({ Reason: reason }, 'CANCEL'),
  });
  expect([manager.isAvailableIncomingCall, manager.stateMachine.state]).toEqual([false, state]);
});

test('the end of a call that another one has replaced leaves that one ringing', () => {
  const { manager, ring, told } = createManager();
  const [first, second] = [ring(), ring('800')];
  // The manager holds `second` by now, so `handleEnd` returns before it forgets or tells anything.
  first.fail();
  expect(manager.getIncomingRTCSession()).toBe(second);
  expect([manager.stateMachine.state, told]).toEqual(['incoming:ringing', ['ringing', 'ringing']]);
});

test('a call that rings when the connection breaks has failed, until the next break', () => {
  const { connectionEvents, manager, ring } = createManager();
  const call = ring();
  const lose = () => connectionEvents.trigger('disconnected', { socket: {}, error: true });
  // The manager itself doesn't listen for `disconnected` and keeps the session, so the failure
  // that follows is still told and recorded.
  lose();
  call.fail('Canceled');
  expect(manager.stateMachine.context).toEqual({ remoteCallerData: caller, lastReason: 'incoming:failed' });
  lose();
  expect(manager.stateMachine.context).toEqual({ remoteCallerData: undefined, lastReason: undefined });
  manager.stop();
  ring();
  expect([manager.isAvailableIncomingCall, manager.stateMachine.isIdle]).toEqual([false, true]);
});

test('a call rings on while the registration fails', () => {
  const { connectionEvents, manager, ring } = createManager();
  ring();
  // Neither the manager nor its state machine subscribes to this event.
  connectionEvents.trigger('registrationFailed', { response: null, cause: null });
  expect([manager.isAvailableIncomingCall, manager.stateMachine.isRinging]).toEqual([true, true]);
});
