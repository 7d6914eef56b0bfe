import type { CallPort } from '../connection/callPort';
import type { ConnectionManager } from '../connection/connectionManager';
import { createConnectorLogger } from '../logger';
import { isLoginRefused } from './isLoginRefused';

const log = createConnectorLogger('AutoConnectorManager: RegistrationFailedOutOfCallSubscriber');

/** Tells whether a call is active, at once and whenever that may have changed. */
export class NotActiveCallSubscriber {
  private stopListening: (() => void) | undefined;

  constructor(private readonly callManager: CallPort) {}

  subscribe({ onActive, onInactive }: { onActive?: () => void; onInactive: () => void }): void {
    this.unsubscribe();
    const tell = () => (this.callManager.isCallActive ? onActive?.() : onInactive());
    this.stopListening = this.callManager.on('call-status-changed', tell);
    tell();
  }

  unsubscribe(): void {
    this.stopListening?.();
    this.stopListening = undefined;
  }
}

/**
 * Reports a failed registration: at once while there is no call, since nobody could call this client any more. The new
 * connection that follows would end a call, also one that still rings: then the registration is repeated over the
 * connection that there is.
 */
export class RegistrationFailedOutOfCallSubscriber {
  private failure: unknown;
  private onFailed = () => {};
  private stopListening: (() => void) | undefined;
  private readonly notActiveCallSubscriber: NotActiveCallSubscriber;

  constructor(
    private readonly connectionManager: Pick<ConnectionManager, 'onRace' | 'register'>,
    callManager: CallPort,
    private readonly hasCall: () => boolean,
  ) {
    this.notActiveCallSubscriber = new NotActiveCallSubscriber(callManager);
  }

  subscribe(onFailed: () => void): void {
    this.unsubscribe();
    this.onFailed = onFailed;
    this.stopListening = this.connectionManager.onRace(['registered', 'registrationFailed'], (event, name) => {
      this.failure = name === 'registrationFailed' ? event : undefined;
      // What follows ends the connection, and whoever has asked for the registration is to hear first why it failed.
      queueMicrotask(() => this.report());
    });
    this.notActiveCallSubscriber.subscribe({ onInactive: () => this.report() });
  }

  /** The server answers. A login that it has refused isn't sent again by itself. */
  onPingSucceeded(): void {
    if (!this.hasCall()) this.report();
    else if (this.failure && !isLoginRefused(this.failure))
      this.connectionManager.register().catch(log.resolveDebugByMessage('failed to register again'));
  }

  unsubscribe(): void {
    this.failure = undefined;
    this.stopListening?.();
    this.stopListening = undefined;
    this.notActiveCallSubscriber.unsubscribe();
  }

  private report(): void {
    if (this.failure && !this.hasCall()) this.onFailed();
  }
}
