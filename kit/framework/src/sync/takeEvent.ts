import {
  initialTransition,
  transition,
  type AnyEventObject,
  type AnyMachineSnapshot,
  type AnyStateMachine,
  type SnapshotFrom,
} from 'xstate';

export function initialSnapshot<Machine extends AnyStateMachine>(machine: Machine): SnapshotFrom<Machine> {
  return initialTransition(machine as AnyStateMachine)[0] as SnapshotFrom<Machine>;
}

/**
 * The snapshot that follows on an event. One that the state doesn't know changes nothing, and neither does any event
 * after the machine's end; both are dropped without a word.
 */
export function takeEvent<Snapshot extends AnyMachineSnapshot>(
  machine: AnyStateMachine,
  snapshot: Snapshot,
  event: AnyEventObject,
): Snapshot {
  return snapshot.status === 'active' ? (transition(machine, snapshot, event)[0] as Snapshot) : snapshot;
}
