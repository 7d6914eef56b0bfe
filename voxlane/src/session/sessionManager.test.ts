/*
 * Checks when `SessionManager` tells its listeners of a change, and which system status follows
 * from the states of its machines. Six fake machines are moved by hand and call their listeners on
 * each move, changed or not, so it is the manager that has to hold back what doesn't count.
 * `CallSessionState` is the real one. The tests cover the counting of changes, a listener that
 * causes another change while it is being told, and a table of states with the status expected for
 * them.
 */
import { expect, test, vi } from 'vitest';

import { CallSessionState } from '../calls/callSessionState';
import { SessionManager } from './sessionManager';
import { sessionSelectors, type SystemStatus } from './sessionSelectors';

/** A machine whose state a test sets, and that passes for any of the six. */
class FakeMachine {
  /**
   * `never` can be assigned to any type, so these fields fit the state and context types of every
   * machine.
   */
  state: never;
  context = {} as never;
  private readonly listeners = new Set<() => void>();

  constructor(state: string) {
    this.state = state as never;
  }

  subscribe(listener: () => void) {
    this.listeners.add(listener);
    return { unsubscribe: () => this.listeners.delete(listener) };
  }

  /**
   * State and context are both set before a listener runs, so none sees half a move. Without a
   * second argument the former context stays.
   */
  move(state: string, context: object = this.context) {
    this.state = state as never;
    this.context = context as never;
    for (const listener of this.listeners) listener();
  }
}

function createSession() {
  const machines = {
    connection: new FakeMachine('connection:idle'),
    call: new FakeMachine('call:idle'),
    incoming: new FakeMachine('incoming:idle'),
    presentation: new FakeMachine('idle'),
    autoConnector: new FakeMachine('idle'),
    callReconnect: new FakeMachine('idle'),
  };
  const callSessionState = new CallSessionState();
  const manager = new SessionManager({
    connectionManager: { stateMachine: machines.connection },
    callManager: { stateMachine: machines.call },
    incomingCallManager: { stateMachine: machines.incoming },
    presentationManager: { stateMachine: machines.presentation },
    autoConnectorManager: { stateMachine: machines.autoConnector },
    callReconnectManager: { stateMachine: machines.callReconnect },
    callSessionState,
  });
  return { callSessionState, machines, manager };
}

// Three kinds of listeners are counted side by side: one for the whole snapshot, one for the
// event, and one for a selected value, which follows its own selection even where the snapshot
// counts as unchanged.
test('only what the client shows counts as a change', () => {
  const { callSessionState, machines, manager } = createSession();
  const [onEvent, onSnapshot, onCaller] = [vi.fn(), vi.fn(), vi.fn()];
  manager.on('snapshot-changed', onEvent);
  manager.subscribe(onSnapshot);
  manager.subscribe(({ incoming }) => incoming.context.remoteCallerData, onCaller);
  const count = () => [onSnapshot, onEvent, onCaller].map(({ mock }) => mock.calls.length);

  machines.incoming.move('incoming:ringing', { remoteCallerData: { incomingNumber: '1' } });
  machines.incoming.move('incoming:ringing', { remoteCallerData: { incomingNumber: '2' } });
  machines.connection.move('connection:idle', { connectionConfiguration: {} });
  // The first ringing changes the state and reaches all three. The second changes only the
  // caller's data, which the selecting listener alone is told of. The connection's new context
  // reaches nobody.
  expect(count()).toEqual([1, 1, 2]);
  machines.call.move('call:inRoom', { state: { room: '7' }, raw: {} });
  machines.call.move('call:inRoom', { state: { room: '7' }, raw: {} });
  machines.call.move('call:inRoom', { state: { room: '8' }, raw: {} });
  // Rooms 7 and 8 add one each. The repeated 7 comes in new objects with the same content and adds
  // none, so 1 becomes 3.
  expect(count()).toEqual([3, 3, 2]);
  // Two tracks look alike and are still two.
  machines.presentation.move('active', { videoTrack: new EventTarget() });
  machines.presentation.move('active', { videoTrack: new EventTarget() });
  callSessionState.setCallRoleSpectatorSynthetic();
  // Two tracks and the new role add three. The selected caller data hasn't changed since, so the
  // last count stays at 2.
  expect(count()).toEqual([6, 6, 2]);
  expect(onEvent.mock.lastCall?.[0]).toMatchObject({
    previous: { callSessionState: { role: { type: 'participant' } } },
    current: { callSessionState: { role: { type: 'spectator_synthetic' } } },
  });

  // Both moves below would count as changes if the manager were still listening to the machines or
  // to the call session state.
  manager.stop();
  machines.call.move('call:idle');
  callSessionState.reset();
  expect(count()).toEqual([6, 6, 2]);
});

test('a listener that moves another machine leaves the later ones with the newest state', () => {
  const { machines, manager } = createSession();
  // Moved before anybody subscribes, so the later step to 'idle' is a real change and 'armed' is
  // the outdated value to watch for.
  machines.callReconnect.move('armed');
  const seen: string[] = [];
  // Runs while the change of the call is still being told, and so sets off a second change inside
  // the first.
  manager.subscribe(sessionSelectors.selectCallStatus, () => machines.callReconnect.move('idle'));
  manager.subscribe(
    ({ callReconnect }) => callReconnect.value,
    (status) => seen.push(status),
  );
  manager.on('snapshot-changed', ({ current }) => seen.push(`event ${current.callReconnect.value}`));
  machines.call.move('call:disconnecting');
  // The set drops repeats: how often the later listeners are told is left open, but 'armed' must
  // not be among what they saw.
  expect([...new Set(seen)]).toEqual(['idle', 'event idle']);
});

// A row names only the machines that are moved; the others stay idle. Several rows show which
// machine wins: a call in the room outweighs a connector that is still attempting, while a call
// that is connecting without a connection still leaves the system disconnected.
test.each<{
  status: SystemStatus;
  states: Partial<Record<keyof ReturnType<typeof createSession>['machines'], string>>;
}>([
  { status: 'system:disconnected', states: {} },
  {
    status: 'system:disconnected',
    states: { connection: 'connection:disconnected', autoConnector: 'telephonyChecking' },
  },
  { status: 'system:callActive', states: { call: 'call:inRoom', autoConnector: 'attemptingConnect' } },
  {
    status: 'system:callReconnecting',
    states: { connection: 'connection:disconnected', callReconnect: 'waitingSignaling' },
  },
  { status: 'system:disconnecting', states: { connection: 'connection:established', autoConnector: 'disconnecting' } },
  {
    status: 'system:connecting',
    states: { connection: 'connection:registered', autoConnector: 'connectedMonitoring' },
  },
  { status: 'system:connecting', states: { connection: 'connection:connected' } },
  { status: 'system:connecting', states: { autoConnector: 'waitingBeforeRetry' } },
  {
    status: 'system:readyToCall',
    states: { connection: 'connection:established', autoConnector: 'connectedMonitoring' },
  },
  { status: 'system:callConnecting', states: { connection: 'connection:established', call: 'call:connecting' } },
  { status: 'system:callDisconnecting', states: { connection: 'connection:established', call: 'call:disconnecting' } },
  { status: 'system:disconnected', states: { call: 'call:connecting', callReconnect: 'armed' } },
])('$status: $states', ({ status, states }) => {
  const { machines, manager } = createSession();
  // The machines move one after another and may pass through other statuses on the way; only the
  // snapshot after the last move is checked.
  for (const [name, state] of Object.entries(states)) machines[name as keyof typeof machines].move(state);
  expect(sessionSelectors.selectSystemStatus(manager.getSnapshot())).toBe(status);
});
