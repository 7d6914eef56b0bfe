import type { MachineState } from '../machines/baseStateMachine';
import type { SessionSnapshot } from './sessionSnapshot';

type AnyMachineState = MachineState<string, unknown>;

/** Only what the client shows counts: of connection, incoming call and auto-connector that is the state alone. */
export function isSameSessionSnapshot(a: SessionSnapshot, b: SessionSnapshot): boolean {
  return (
    a.connection.value === b.connection.value &&
    a.incoming.value === b.incoming.value &&
    a.autoConnector.value === b.autoConnector.value &&
    isSameMachineState(a.call, b.call) &&
    isSameMachineState(a.presentation, b.presentation) &&
    isSameMachineState(a.callReconnect, b.callReconnect) &&
    isSameData(a.callSessionState, b.callSessionState)
  );
}

function isSameMachineState(a: AnyMachineState, b: AnyMachineState): boolean {
  return a.value === b.value && isSameData(a.context, b.context);
}

/** Compares lists and plain records by what they hold. Anything else, such as a track or an error, is itself only. */
function isSameData(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (!isData(a) || !isData(b) || Array.isArray(a) !== Array.isArray(b)) return false;
  return [...new Set([...Object.keys(a), ...Object.keys(b)])].every((key) => isSameData(a[key], b[key]));
}

function isData(value: unknown): value is Record<string, unknown> {
  if (typeof value !== 'object' || value === null) return false;
  const prototype: unknown = Object.getPrototypeOf(value);
  return prototype === Object.prototype || prototype === Array.prototype;
}
