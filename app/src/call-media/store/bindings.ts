/*
 * Brings the two accepted forms of input to one port and answers questions about its connections.
 * A list of bindings, each marked with its uses, becomes one connection list per use; an input
 * that is already a port passes unchanged. Connections are compared by their `state` object
 * throughout. `validateBindings` checks either form later, when the coordinator starts.
 */
import type { ConnectionState } from '../../connection';
import type { CallMediaBinding, CallMediaCoordinatorCoreApi, CallMediaCoordinatorPort } from '../ports';

export function normalizeCoordinatorPort(
  input: CallMediaCoordinatorCoreApi | CallMediaCoordinatorPort,
): CallMediaCoordinatorPort {
  if (!('bindings' in input)) return input;
  const { bindings, incomingCall, ...ports } = input;
  // Keeps the order of the bindings. With A marked `incoming` and `hangUp`, and B marked
  // `presentation` and `hangUp`, `select('hangUp')` gives A, B and `select('incoming')` gives A.
  const select = (use: Exclude<keyof CallMediaBinding, 'connection'>) =>
    bindings.filter((binding) => binding[use]).map(({ connection }) => connection);
  const [incomingConnection, ...furtherIncoming] = select('incoming');
  const [presentationConnection, ...furtherPresenting] = select('presentation');
  // No presentation binding is fine, but two are refused, and so are zero or two incoming ones.
  if (!incomingConnection || furtherIncoming.length > 0 || furtherPresenting.length > 0) {
    throw new Error('CallMediaCoordinator requires one incoming and at most one presentation binding');
  }
  return {
    ...ports,
    onError: input.onError?.bind(input),
    connections: bindings.map(({ connection }) => connection),
    incomingConnection,
    presentationConnection,
    hangUpConnections: select('hangUp'),
    mainStreamConnections: select('mainStream'),
    temporaryConnections: select('temporaryForCall'),
    ...(incomingCall && {
      // Called on `incomingCall` itself, so that its methods keep their `this`.
      answerIncomingCall: () => incomingCall.answer(),
      cancelIncomingCall: () => incomingCall.cancel(),
    }),
  };
}

/** By its state, since a connection's public interface is handed around in copies. */
export function isAmong(connections: readonly ConnectionState[], connection: ConnectionState): boolean {
  return connections.some(({ state }) => state === connection.state);
}

export function getMainStreamConnections(port: CallMediaCoordinatorPort): readonly ConnectionState[] {
  // An empty `mainStreamConnections` counts as given and stays empty; the single connection is
  // used only when the list is missing.
  return port.mainStreamConnections ?? (port.mainStreamConnection ? [port.mainStreamConnection] : []);
}

export function hasAnyActiveCall({ connections }: CallMediaCoordinatorPort): boolean {
  return connections.some(({ state }) => state.hasCallActive());
}

export function validateBindings(port: CallMediaCoordinatorPort): void {
  const { connections, hangUpConnections, mainStreamConnections = [] } = port;
  // Repeats count within one list: states A, B, A make a set of 2 against a length of 3. The same
  // connection may well stand in different lists.
  const hasRepeats = (list: readonly ConnectionState[]) => new Set(list.map(({ state }) => state)).size < list.length;
  if (connections.length === 0 || [connections, hangUpConnections, mainStreamConnections].some(hasRepeats)) {
    throw new Error('CallMediaCoordinator requires distinct connections');
  }
  const named = [
    port.incomingConnection,
    port.presentationConnection,
    port.mainStreamConnection,
    ...hangUpConnections,
    ...mainStreamConnections,
  ];
  // Ports may leave out the presentation or main stream connection, so undefined entries are
  // passed over.
  if (named.some((connection) => connection && !isAmong(connections, connection))) {
    throw new Error('CallMediaCoordinator binding is outside its connections');
  }
}
