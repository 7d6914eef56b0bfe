/*
 * Checks the state machine of a call from outside: createMachine wires it to real event sets, and
 * the tests trigger call and server events, then read state, contexts and token. A table covers
 * which sequence of events ends in which state. The tests after it cover the start time, events
 * out of place, the credential listeners and the choice among several tokens once some are
 * refused. The clock is faked and starts at 1000 in each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { API_EVENT_NAMES, type ApiEvents } from '../bus/apiEvents';
import { CALL_EVENT_NAMES, type CallEvents } from '../bus/callEvents';
import { EventSet } from '../bus/eventSet';
import { CallStateMachine } from './callStateMachine';

beforeEach(() => void vi.useFakeTimers({ now: 1000 }));
afterEach(() => void vi.useRealTimers());

function createMachine() {
  const callEvents = new EventSet<CallEvents>(CALL_EVENT_NAMES);
  const apiEvents = new EventSet<ApiEvents>(API_EVENT_NAMES);
  const machine = new CallStateMachine(callEvents);
  machine.subscribeToApiEvents(apiEvents);
  const start = (extraHeaders: string[] = [], answer = false) =>
    callEvents.trigger('start-call', { number: '700', answer, extraHeaders });
  const confirm = () => callEvents.trigger('confirmed', { originator: 'local', ack: null });
  const enter = (room: string, more: Partial<ApiEvents['enter-room']> = {}) =>
    apiEvents.trigger('enter-room', { room, participantName: 'ann', ...more });
  const issue = (conference: string, jwt = 'T', participant = 'ann') =>
    apiEvents.trigger('conference:participant-token-issued', { conference, participant, jwt });
  const hangUp = () => callEvents.trigger('end-call');
  const end = () => callEvents.trigger('ended', { originator: 'remote', message: null, cause: 'Terminated' });
  return { machine, start, confirm, enter, issue, hangUp, end };
}

/**
 * The rows of the table are built before any machine exists, so a step is a function that gets its
 * call later.
 */
type Step = (call: ReturnType<typeof createMachine>) => void;
const confirm: Step = (call) => call.confirm();
const enter =
  (...parameters: Parameters<ReturnType<typeof createMachine>['enter']>): Step =>
  (call) =>
    call.enter(...parameters);
const issue =
  (conference: string): Step =>
  (call) =>
    call.issue(conference);
/**
 * The spaces and capitals must not matter: the header is trimmed and put in lower case before it
 * is compared.
 */
const PRESENTATION = [' X-Pelora-Presentation-Call: YES '];

// Entering '8' without a token keeps the token of '7', so the way back ends in 'inRoom'; entering
// 'purgatory' without one drops the tokens, so '7' then waits for a new one. A token turns a room
// for two or a direct room into 'inRoom', but not the waiting room.
test.each<{ what: string; headers?: string[]; steps: Step[]; state: string }>([
  { what: 'nothing more', steps: [], state: 'connecting' },
  { what: 'an answer', steps: [confirm], state: 'connecting' },
  { what: 'a room', steps: [confirm, enter('7')], state: 'roomPendingAuth' },
  { what: 'a room with token', steps: [enter('7', { bearerToken: 'T' }), confirm], state: 'inRoom' },
  { what: 'a token after the room', steps: [enter('7'), issue('7')], state: 'inRoom' },
  { what: 'a token before the room', steps: [issue('7'), enter('7')], state: 'inRoom' },
  { what: 'a token for another room', steps: [enter('7'), issue('8')], state: 'roomPendingAuth' },
  { what: 'a token for another room than its own', steps: [issue('7'), enter('7'), issue('8')], state: 'inRoom' },
  {
    what: 'a token that came before its room',
    steps: [issue('7'), enter('7'), issue('8'), enter('8')],
    state: 'inRoom',
  },
  { what: 'a token that names its room with capitals', steps: [enter('team'), issue('Team')], state: 'inRoom' },
  { what: 'the waiting room', steps: [enter('purgatory', { bearerToken: 'T' })], state: 'purgatory' },
  { what: 'a room for two', steps: [enter('P2P12TO34')], state: 'p2pRoom' },
  { what: 'a room for two with token', steps: [enter('p2p1to2', { bearerToken: 'T' })], state: 'inRoom' },
  { what: 'a direct room', steps: [enter('7', { isDirectPeerToPeer: true })], state: 'directP2pRoom' },
  {
    what: 'a direct room with token',
    steps: [enter('7', { isDirectPeerToPeer: true, bearerToken: 'T' })],
    state: 'inRoom',
  },
  {
    what: 'a way back to the waiting room',
    steps: [issue('7'), enter('7'), enter('purgatory'), enter('7')],
    state: 'roomPendingAuth',
  },
  { what: 'another room and back', steps: [issue('7'), enter('7'), enter('8'), enter('7')], state: 'inRoom' },
  { what: 'a presentation, not answered', headers: PRESENTATION, steps: [], state: 'connecting' },
  { what: 'a presentation', headers: PRESENTATION, steps: [confirm, enter('7')], state: 'presentationCall' },
])('a call with $what is "$state"', ({ headers, steps, state }) => {
  const call = createMachine();
  call.start(headers);
  for (const step of steps) step(call);
  expect(call.machine.state).toBe(`call:${state}`);
  expect(call.machine.number).toBe('700');

  call.hangUp();
  expect(call.machine.state).toBe('call:disconnecting');
  // A room that comes while hanging up must not revive the call: 'ended' still has to leave an
  // idle machine with empty contexts.
  call.enter('7');
  call.end();
  expect(call.machine.getSnapshot()).toMatchObject({ value: 'call:idle', context: { raw: {}, state: {} } });
});

test('what a state tells is what it knows, and the time counts from the first sign of the call', () => {
  const { machine, start, confirm, enter } = createMachine();
  start([], true);
  expect([machine.isCallAnswerer, machine.connectingContext?.number]).toEqual([true, '700']);
  confirm();
  // The answer came at 1000 and the room comes at 6000; a start time that is already set is kept,
  // so 1000 is expected below.
  vi.advanceTimersByTime(5000);
  enter('7', { bearerToken: 'T' });
  expect(machine.inRoomContext).toEqual({
    number: '700',
    answer: true,
    room: '7',
    participantName: 'ann',
    startedTimestamp: 1000,
    token: 'T',
    conferenceForToken: '7',
  });
  expect([machine.startedTimestamp, machine.connectingContext, machine.isCallAnswerer]).toEqual([
    1000,
    undefined,
    false,
  ]);
});

test('an event out of place changes nothing', () => {
  const { machine, start, hangUp, end, enter } = createMachine();
  hangUp();
  end();
  enter('7');
  expect(machine.state).toBe('call:idle');
  start();
  start(PRESENTATION);
  expect(machine.connectingContext?.extraHeaders).toEqual([]);
});

test('new credentials are told, also those of a room that was left meanwhile', () => {
  const { machine, start, enter, issue } = createMachine();
  const told: string[] = [];
  machine.onInRoomCredentialsChange(({ token, conferenceForToken }) => told.push(`${conferenceForToken} ${token}`));
  machine.onInRoomConferenceForTokenChange(({ conferenceForToken }) => told.push(conferenceForToken));
  start();
  issue('7');
  enter('7');
  enter('7');
  issue('7', 'U');
  enter('purgatory');
  enter('7', { bearerToken: 'U' });
  // The first entry tells '7 T' and '7', and entering again tells nothing. The renewal to U
  // reaches the credentials listener only. The waiting room clears what both have seen last, so
  // coming back with the same U tells both again.
  expect(told).toEqual(['7 T', '7', '7 U', '7 U', '7']);
});

test('a token that anybody made up serves until it is refused, and renames nobody', () => {
  const { machine, start, enter, issue } = createMachine();
  const refuse = (token: string) => {
    machine.refuseToken(token);
    return machine.token;
  };
  start();
  enter('7', { bearerToken: 'good' });
  // With no other token for the room, a refused one stays in use.
  expect(refuse('good')).toBe('good');
  // This clears the refusal of 'good', the token in use, and 'ANN' is taken as the name because it
  // differs from 'ann' in letter case only.
  issue('7', 'renewed', 'ANN');
  // The list holds 20 at most, and a new one pushes out the last, not the first: afterwards it is
  // good, renewed, forged 0 to 16 and forged 49.
  for (let count = 0; count < 50; count += 1) issue('7', `forged ${count}`, 'bob');
  expect([machine.token, machine.inRoomContext?.participantName]).toEqual(['forged 49', 'ANN']);
  expect(refuse('forged 48')).toBe('forged 49');
  // Refusing forged 49 gives the first one not refused, good. Refusing good clears the mark on
  // forged 49, the newest, which is tried again; refused once more, it gives way to renewed.
  expect(['forged 49', 'good', 'forged 49'].map(refuse)).toEqual(['good', 'forged 49', 'renewed']);
  issue('7', 'newest');
  expect([machine.token, refuse('newest')]).toEqual(['newest', 'renewed']);
});

test('a token that is refused for a moment is tried again before all the expired ones, and not for ever', () => {
  const { machine, start, enter, issue } = createMachine();
  start();
  enter('7', { bearerToken: 'first' });
  for (const token of ['second', 'third', 'newest']) issue('7', token);
  const used = Array.from({ length: 10 }, () => {
    const { token } = machine;
    machine.refuseToken(token!);
    return token;
  });
  // Refusing an older token clears the mark on the newest, hence the alternation. After the
  // seventh use all four are refused, and the newest is handed out from then on.
  expect(used).toEqual([
    'newest',
    'first',
    'newest',
    'second',
    'newest',
    'third',
    'newest',
    'newest',
    'newest',
    'newest',
  ]);
});
