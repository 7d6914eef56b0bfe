/*
 * Keeps the state of the connection as one value by turning the connection's events, and a few
 * direct calls, into events of a state machine. The constructor ties bus events to the `to…`
 * methods, and these go through `send` to the shared `offer`. Starting a connect, starting the
 * user agent and resetting have no bus event here, so the code that runs the connect has to call
 * them itself. The getters derive their answers from the current state or from the configuration
 * kept in the machine's context.
 */
import type { ConnectionEvents } from '../bus/connectionEvents';
import type { EventSource } from '../bus/eventSet';
import { createConnectorLogger } from '../logger';
import { BaseStateMachine } from '../machines/baseStateMachine';
import { connectionMachine, type ConnectionMachineEvent } from './connectionMachine';
import type { ConnectionConfiguration } from './connectionParameters';

const log = createConnectorLogger('ConnectionManager: ConnectionStateMachine');

/** Follows the connection's events. Created first, it has moved before anybody else hears of them. */
export class ConnectionStateMachine extends BaseStateMachine<typeof connectionMachine> {
  constructor(events: EventSource<ConnectionEvents>) {
    super(connectionMachine);
    this.addSubscription(events.on('connected', () => this.toConnected()));
    this.addSubscription(events.on('connecting', () => this.toConnecting()));
    this.addSubscription(events.on('registered', () => this.toRegistered()));
    this.addSubscription(events.on('unregistered', () => this.toUnregistered()));
    this.addSubscription(events.on('disconnecting', () => this.toStartDisconnect()));
    this.addSubscription(events.on('disconnected', () => this.toDisconnected()));
    // A refused registration and a failed connect end in the same machine event as a lost
    // connection, so the state alone doesn't tell which of them happened.
    this.addSubscription(events.on('registrationFailed', () => this.toDisconnected()));
    this.addSubscription(events.on('connect-failed', () => this.toDisconnected()));
  }

  get isIdle(): boolean {
    return this.state === 'connection:idle';
  }

  get isPreparing(): boolean {
    return this.state === 'connection:preparing';
  }

  get isConnecting(): boolean {
    return this.state === 'connection:connecting';
  }

  get isConnected(): boolean {
    return this.state === 'connection:connected';
  }

  get isRegistered(): boolean {
    return this.state === 'connection:registered';
  }

  get isEstablished(): boolean {
    return this.state === 'connection:established';
  }

  get isDisconnecting(): boolean {
    return this.state === 'connection:disconnecting';
  }

  get isDisconnected(): boolean {
    return this.state === 'connection:disconnected';
  }

  /**
   * Covers the wait for the parameters too, when no user agent exists yet. `ConnectionManager`
   * relies on that to end a connect which has nothing else to show for itself.
   */
  get isPending(): boolean {
    return this.isPreparing || this.isConnecting;
  }

  get isPendingConnect(): boolean {
    return this.isPreparing;
  }

  get isPendingInitUa(): boolean {
    return this.isConnecting;
  }

  /**
   * True from the moment the transport is up, so also while a registration is still awaited.
   */
  get isActiveConnection(): boolean {
    return this.isEstablished || this.isConnected || this.isRegistered;
  }

  /**
   * False while no configuration is held. Since the configuration outlives a lost connection, this
   * can still be true when disconnected.
   */
  get isRegisterEnabled(): boolean {
    return this.context.connectionConfiguration?.register === true;
  }

  /** A copy. It outlives a lost connection, until the next `reset`. */
  getConnectionConfiguration(): ConnectionConfiguration | undefined {
    // The copy is shallow: `iceServers` and `maxAvailableResolution` are still the objects in the
    // context, so callers mustn't change them.
    const { connectionConfiguration } = this.context;
    return connectionConfiguration && { ...connectionConfiguration };
  }

  toStartConnect(): void {
    this.send({ type: 'START_CONNECT' });
  }

  toStartUa(configuration: ConnectionConfiguration): void {
    this.send({ type: 'START_UA', configuration });
  }

  toStartDisconnect(): void {
    this.send({ type: 'START_DISCONNECT' });
  }

  toConnecting(): void {
    this.send({ type: 'UA_CONNECTING' });
  }

  toConnected(): void {
    this.send({ type: 'UA_CONNECTED' });
  }

  toRegistered(): void {
    this.send({ type: 'UA_REGISTERED' });
  }

  toUnregistered(): void {
    this.send({ type: 'UA_UNREGISTERED' });
  }

  toDisconnected(): void {
    this.send({ type: 'UA_DISCONNECTED' });
  }

  reset(): void {
    this.send({ type: 'RESET' });
  }

  override send(event: ConnectionMachineEvent): void {
    this.offer(event, log);
  }

  destroy(): void {
    this.stop();
  }
}
