import type { ConnectionEvents } from '../bus/connectionEvents';
import type { EventSource } from '../bus/eventSet';
import type { CallPort } from '../connection/callPort';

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
 * Reports a failed registration: at once while nobody talks, since nobody could call this client any more, else when the
 * call has ended, which it would only disturb.
 */
export class RegistrationFailedOutOfCallSubscriber {
  private isRegistrationFailed = false;
  private stopListening: (() => void) | undefined;
  private readonly notActiveCallSubscriber: NotActiveCallSubscriber;

  constructor(
    private readonly connectionManager: EventSource<ConnectionEvents>,
    private readonly callManager: CallPort,
  ) {
    this.notActiveCallSubscriber = new NotActiveCallSubscriber(callManager);
  }

  subscribe(onFailed: () => void): void {
    this.unsubscribe();
    const report = () => {
      if (this.isRegistrationFailed && !this.callManager.isCallActive) onFailed();
    };
    this.stopListening = this.connectionManager.on('registrationFailed', () => {
      this.isRegistrationFailed = true;
      // What follows ends the connection, and whoever has asked for the registration is to hear first why it failed.
      queueMicrotask(report);
    });
    this.notActiveCallSubscriber.subscribe({ onInactive: report });
  }

  unsubscribe(): void {
    this.isRegistrationFailed = false;
    this.stopListening?.();
    this.stopListening = undefined;
    this.notActiveCallSubscriber.unsubscribe();
  }
}
