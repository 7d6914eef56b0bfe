import { createCancelError } from '@pelora/async';
import type { UA, URI } from '@pelora/telvon';

import { CONNECTION_EVENT_NAMES, type ConnectionEvents } from '../bus/connectionEvents';
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { createConnectorLogger } from '../logger';
import type { ServerSocket, Telvon } from '../telvon';
import { ConnectionFlow, type CurrentUserAgent } from './connectionFlow';
import type { ConnectionConfiguration, ConnectionParametersSource, ConnectOptions } from './connectionParameters';
import { ConnectionStateMachine } from './connectionStateMachine';
import type { ConnectionStatus } from './connectionStatus';
import { createNotReadyForConnectionError } from './notReadyError';
import { RegistrationManager } from './registrationManager';
import { SipOperations, type TelephonyParameters } from './sipOperations';
import { UAFactory } from './uaFactory';

const log = createConnectorLogger('ConnectionManager');
const logDisconnectError = log.resolveDebugByMessage('connect: disconnect error');

/** Owns the user agent, of which there is at most one at a time. Staying connected is the auto-connector's work. */
export class ConnectionManager extends EventsFacade<ConnectionEvents> {
  readonly stateMachine: ConnectionStateMachine;
  private readonly current: CurrentUserAgent = { getUri: (user) => user };
  private readonly flow: ConnectionFlow;
  private readonly registrationManager: RegistrationManager;
  private readonly sipOperations: SipOperations;
  private newestConnect: object | undefined;

  constructor({ Telvon }: { Telvon: Telvon }, options: { numberOfConnectionAttempts?: number } = {}) {
    super(new EventSet(CONNECTION_EVENT_NAMES));
    const { events, current } = this;
    const factory = new UAFactory(Telvon);
    this.stateMachine = new ConnectionStateMachine(events);
    this.registrationManager = new RegistrationManager(events, this.getUaProtected);
    this.sipOperations = new SipOperations(factory, this.getUaProtected);
    this.flow = new ConnectionFlow(
      { events, factory, current, stateMachine: this.stateMachine, registrationManager: this.registrationManager },
      options.numberOfConnectionAttempts,
    );
    this.on('connected', () => {
      const configuration = this.getConnectionConfiguration();
      if (configuration) events.trigger('connected-with-configuration', configuration);
    });
  }

  /** A connect is under way. */
  get requested(): boolean {
    return this.stateMachine.isPending;
  }

  get isPendingConnect(): boolean {
    return this.stateMachine.isPendingConnect;
  }

  get isPendingInitUa(): boolean {
    return this.stateMachine.isPendingInitUa;
  }

  get isIdle(): boolean {
    return this.stateMachine.isIdle;
  }

  get isDisconnected(): boolean {
    return this.stateMachine.isDisconnected;
  }

  get isDisconnecting(): boolean {
    return this.stateMachine.isDisconnecting;
  }

  get connectionState(): ConnectionStatus {
    return this.stateMachine.state;
  }

  get isRegistered(): boolean {
    return UAFactory.isRegisteredUA(this.current.ua);
  }

  /** The connection is one that registers. */
  get isRegisterConfig(): boolean {
    return this.stateMachine.isRegisterEnabled;
  }

  /** That of the newest user agent, also when this one is gone. */
  get socket(): ServerSocket | undefined {
    return this.current.socket;
  }

  /** Replaces the connection that there is. Fails as cancelled when a newer connect or a disconnect comes in between. */
  async connect(source: ConnectionParametersSource, options: ConnectOptions = {}): Promise<ConnectionConfiguration> {
    const connect = {};
    this.newestConnect = connect;
    await this.endConnection().catch(logDisconnectError);
    if (this.newestConnect !== connect) throw createCancelError('ConnectionManager');
    if (options.hasReadyForConnection?.() === false) throw createNotReadyForConnectionError();
    try {
      return await this.flow.connect(source, options);
    } catch (error) {
      // What is there now may belong to a newer connect.
      if (this.newestConnect === connect) await this.endConnection().catch(logDisconnectError);
      throw error;
    }
  }

  async disconnect(): Promise<void> {
    this.newestConnect = undefined;
    await this.endConnection();
  }

  private async endConnection(): Promise<void> {
    if (this.isConfigured() || this.requested) await this.flow.disconnect();
  }

  register(): Promise<void> {
    return this.registrationManager.register();
  }

  unregister(): Promise<void> {
    return this.registrationManager.unregister();
  }

  tryRegister(): Promise<void> {
    return this.registrationManager.tryRegister();
  }

  sendOptions(target: string | URI, body?: string, extraHeaders?: readonly string[]): Promise<void> {
    return this.sipOperations.sendOptions(target, body, extraHeaders);
  }

  ping(body?: string, extraHeaders?: readonly string[]): Promise<void> {
    return this.sipOperations.ping(body, extraHeaders);
  }

  /** Whether the server answers at all. Leaves the connection alone. */
  checkTelephony(parameters: TelephonyParameters): Promise<void> {
    return this.sipOperations.checkTelephony(parameters);
  }

  /** A user agent exists. */
  isConfigured(): boolean {
    return this.current.ua !== undefined;
  }

  getConnectionConfiguration(): ConnectionConfiguration | undefined {
    return this.stateMachine.getConnectionConfiguration();
  }

  /** The SIP address of a user of the server connected to last. */
  getUri = (user: string): string => this.current.getUri(user);

  /** This client's own user. */
  getUser(): string | undefined {
    return this.current.ua?.configuration.uri.user;
  }

  getUa(): UA | undefined {
    return this.current.ua;
  }

  getUaProtected = (): UA => {
    const { ua } = this.current;
    if (!ua) throw new Error('UA not initialized');
    return ua;
  };

  /** Opens a new WebSocket under the same user agent; its call goes on. One that is about to end stays as it is. */
  reopenTransport(): void {
    const { ua } = this.current;
    if (!ua?.isConnected() || this.isDisconnecting) return;
    log('reopenTransport');
    try {
      ua.transport.disconnect();
      ua.transport.connect();
    } catch (error) {
      log('reopenTransport failed', error);
    }
  }

  /** The account has another one now. The connection and its call go on, and give it when the server asks. */
  renewPassword(password: string): void {
    this.current.ua?.set('password', password);
  }

  /** Leaves the user agent as it is. */
  destroy(): void {
    this.stateMachine.destroy();
  }
}
