/*
 * Builds one snapshot out of six state machines and the call's session state, and passes it on to
 * whoever asks or listens. The constructor reads all the sources once and then subscribes to them;
 * a notification from one of them builds a whole new snapshot and hands it to `replaceSnapshot`.
 * There the subscribers compare what they select with what they were last given, and after them
 * 'snapshot-changed' is triggered if the whole differs. The current snapshot and the set of
 * subscribers are the shared state, and both may change while listeners run. After `stop` the last
 * snapshot can still be read, but it no longer follows the machines.
 */
import type { CallSessionState } from '../calls/callSessionState';
import { SESSION_EVENT_NAMES, type SessionEvents } from '../bus/connectorEvents';
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import type { MachineState } from '../machines/baseStateMachine';
import { isSameSessionSnapshot } from './sameSessionSnapshot';
import type { SessionSnapshot } from './sessionSnapshot';

type Subscription = { unsubscribe(): void };

/** A machine as the snapshot sees it. `value` and `context` are those of the machine's state of that name. */
type MachineSource<State extends MachineState<unknown, unknown>> = {
  readonly state: State['value'];
  readonly context: State['context'];
  subscribe(listener: () => void): Subscription;
};

/**
 * `callSessionState` is left out because it is read through `getSnapshot()`, not through `state`
 * and `context`. A machine added to `SessionSnapshot` becomes a required key of `SessionMachines`,
 * so the constructor won't compile until it is passed in.
 */
type MachineName = Exclude<keyof SessionSnapshot, 'callSessionState'>;
type SessionMachines = { [Name in MachineName]: MachineSource<SessionSnapshot[Name]> };

/**
 * The parameters are `never` so that subscribers to values of different types fit into one set.
 * The tie between selector, listener and `equals` is checked by the signature of `subscribe`, and
 * the casts in `replaceSnapshot` rely on it.
 */
type Subscriber = {
  selector: (snapshot: SessionSnapshot) => unknown;
  listener: (value: never) => void;
  equals: (a: never, b: never) => boolean;
  current: unknown;
};

type WithMachine<Name extends MachineName> = { stateMachine: SessionMachines[Name] };

function buildSessionSnapshot(
  machines: SessionMachines,
  callSessionState: Pick<CallSessionState, 'getSnapshot'>,
): SessionSnapshot {
  // Makes a new object on each call but takes `context` by reference, so two snapshots may share a
  // context. The comparison must therefore go by content or by the inner references, not by the
  // identity of the snapshot.
  const read = <Name extends MachineName>(name: Name) => {
    const { state: value, context } = machines[name];
    return { value, context } as SessionSnapshot[Name];
  };
  return {
    connection: read('connection'),
    call: read('call'),
    incoming: read('incoming'),
    presentation: read('presentation'),
    autoConnector: read('autoConnector'),
    callReconnect: read('callReconnect'),
    callSessionState: callSessionState.getSnapshot(),
  };
}

/** One record of all that the connector's machines know, made anew whenever one of them has moved. */
export class SessionManager extends EventsFacade<SessionEvents> {
  private currentSnapshot: SessionSnapshot;
  private readonly subscribers = new Set<Subscriber>();
  private readonly subscriptions: (() => void)[];

  constructor({
    connectionManager,
    callManager,
    incomingCallManager,
    presentationManager,
    autoConnectorManager,
    callReconnectManager,
    callSessionState,
  }: {
    connectionManager: WithMachine<'connection'>;
    callManager: WithMachine<'call'>;
    incomingCallManager: WithMachine<'incoming'>;
    presentationManager: WithMachine<'presentation'>;
    autoConnectorManager: WithMachine<'autoConnector'>;
    callReconnectManager: WithMachine<'callReconnect'>;
    callSessionState: Pick<CallSessionState, 'getSnapshot' | 'subscribe'>;
  }) {
    super(new EventSet(SESSION_EVENT_NAMES));
    const machines: SessionMachines = {
      connection: connectionManager.stateMachine,
      call: callManager.stateMachine,
      incoming: incomingCallManager.stateMachine,
      presentation: presentationManager.stateMachine,
      autoConnector: autoConnectorManager.stateMachine,
      callReconnect: callReconnectManager.stateMachine,
    };
    // Comes before the subscriptions, so `rebuild` has a previous snapshot to compare with from
    // its first run.
    this.currentSnapshot = buildSessionSnapshot(machines, callSessionState);
    const rebuild = () => this.replaceSnapshot(buildSessionSnapshot(machines, callSessionState));
    const subscriptions = Object.values(machines).map((machine) => machine.subscribe(rebuild));
    this.subscriptions = subscriptions.map((subscription) => () => subscription.unsubscribe());
    this.subscriptions.push(callSessionState.subscribe(rebuild));
  }

  getSnapshot(): SessionSnapshot {
    return this.currentSnapshot;
  }

  /** The listener hears of the next snapshot that differs, or of the next selected value that does. */
  subscribe(listener: (snapshot: SessionSnapshot) => void): () => void;
  subscribe<Value>(
    selector: (snapshot: SessionSnapshot) => Value,
    listener: (value: Value) => void,
    equals?: (a: Value, b: Value) => boolean,
  ): () => void;
  subscribe<Value>(
    selectorOrListener: (snapshot: SessionSnapshot) => Value,
    listener?: (value: Value) => void,
    equals: (a: Value, b: Value) => boolean = Object.is,
  ): () => void {
    // `current` is filled at once, so a new subscriber isn't called for the state it joins in. It
    // hears of the first change after that, and can use `getSnapshot` for the start.
    const subscriber: Subscriber = listener
      ? { selector: selectorOrListener, listener, equals, current: selectorOrListener(this.currentSnapshot) }
      : {
          selector: (snapshot) => snapshot,
          listener: selectorOrListener,
          equals: isSameSessionSnapshot,
          current: this.currentSnapshot,
        };
    this.subscribers.add(subscriber);
    return () => this.subscribers.delete(subscriber);
  }

  stop(): void {
    // A `Set` that is cleared while it is being walked ends the walk, so a listener that calls
    // `stop` also silences the subscribers after it.
    this.subscribers.clear();
    // `splice(0)` empties the list as it hands it over, so a second `stop` finds nothing to
    // unsubscribe.
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }

  private replaceSnapshot(snapshot: SessionSnapshot): void {
    const previous = this.currentSnapshot;
    this.currentSnapshot = snapshot;
    for (const subscriber of this.subscribers) {
      // A listener may have moved another machine, and the later ones must not be taken back to before that.
      const value = subscriber.selector(this.currentSnapshot);
      if (subscriber.equals(subscriber.current as never, value as never)) continue;
      // Stored before the listener is called. If the listener moves a machine, a nested run
      // compares with the value now being delivered; stored afterwards, this older value would
      // overwrite the one the nested run had left.
      subscriber.current = value;
      subscriber.listener(value as never);
    }
    // Read again, since a listener may have replaced the snapshot. If S0 gives way to S1 and a
    // listener brings about S2, the nested run reports S1 to S2 first, and this one then reports
    // S0 to S2.
    const current = this.currentSnapshot;
    if (!isSameSessionSnapshot(previous, current)) this.events.trigger('snapshot-changed', { previous, current });
  }
}
