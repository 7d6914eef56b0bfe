/*
 * Turns ping results into an answer for the call and, where needed, a new transport. The pings are
 * made by the ping requester, whose results arrive through onPingSucceeded and onPingFailedInCall.
 * Between them isUnstable makes a run of failures report unstable once and the next success report
 * restored once.
 */
import { TimeoutRequester } from '@pelora/timeout-requester';

import { EventSet } from '../bus/eventSet';
import type { CallPort } from '../connection/callPort';
import type { ConnectionManager } from '../connection/connectionManager';
import { createConnectorLogger } from '../logger';
import { isAnswered, type PingServerRequester } from './pingServerRequester';

const log = createConnectorLogger('AutoConnectorManager: CallSignalingRecovery');

const SIGNALING_TIMEOUT = 15_000;

type Callbacks = {
  onSignalingUnstable: (failure: { failCount: number }) => void;
  onSignalingRestored: () => void;
};

/**
 * A call goes on while the server can't be asked anything. Meanwhile this opens the connection under it anew, and tells
 * the call when it may send again.
 */
export class CallSignalingRecovery {
  private readonly events = new EventSet<{ 'ping-succeeded': undefined; stopped: undefined }>([
    'ping-succeeded',
    'stopped',
  ]);
  private isUnstable = false;
  /** The ping under way is the first on a connection opened anew. */
  private isPingOnReconnectedTransport = false;
  private stopWaitingForTransport: (() => void) | undefined;
  private stopWaitingForNextCall: (() => void) | undefined;
  private signalingCheck: Promise<boolean> | undefined;

  constructor(
    private readonly connectionManager: Pick<ConnectionManager, 'once' | 'reopenTransport'>,
    private readonly callManager: CallPort,
    private readonly pingRequester: PingServerRequester,
    private readonly callbacks: Callbacks,
  ) {}

  /** Whether the call may send now. During a call it takes a ping to know. */
  waitForSignaling = (): Promise<boolean> => {
    // With no call, or with pings not started, there is nothing to wait for.
    if (!this.pingRequester.isStarted || !this.callManager.isCallActive) return Promise.resolve(true);
    // Callers that come while a check is under way share its promise. It is cleared once settled,
    // so the next caller gets a fresh ping.
    this.signalingCheck ??= this.checkSignaling().finally(() => {
      this.signalingCheck = undefined;
    });
    return this.signalingCheck;
  };

  private checkSignaling(): Promise<boolean> {
    return new Promise((resolve) => {
      const timeout = new TimeoutRequester();
      // The first of a successful ping, a stop, the call's end or the timeout decides, and takes
      // down the rest. A failed ping doesn't decide, since a reopened transport may still answer
      // in time.
      const finish = (isReady: boolean) => {
        timeout.cancelRequest();
        stopListening();
        stopListeningToCall();
        resolve(isReady);
      };
      const stopListening = this.events.onRace(['ping-succeeded', 'stopped'], (_, name) =>
        finish(name === 'ping-succeeded'),
      );
      const stopListeningToCall = this.callManager.onRace(['ended', 'failed'], () => finish(false));
      timeout.request(() => finish(false), SIGNALING_TIMEOUT);
      // Sent only after the listeners are in place, so its success can't be missed.
      this.pingRequester.pingImmediately();
    });
  }

  onPingSucceeded(): void {
    this.isPingOnReconnectedTransport = false;
    this.markStable();
    this.events.trigger('ping-succeeded');
    this.callManager.renegotiateIfPending().catch(log.resolveDebugByMessage('renegotiateIfPending: failed'));
  }

  onPingFailedInCall({ failCount, error }: { failCount: number; error: unknown }): void {
    // The mark covers one ping. If a ping fails, the transport is reopened; if the first ping on
    // the new one fails too, it isn't reopened, but a further failure reopens it again.
    const wasOnReconnectedTransport = this.isPingOnReconnectedTransport;
    this.isPingOnReconnectedTransport = false;
    if (!this.isUnstable) {
      this.isUnstable = true;
      // A call that is placed again must not count as unstable for a ping that was lost with the old one.
      this.stopWaitingForNextCall = this.callManager.on('start-call', () => this.pingRequester.pingImmediately());
      this.callbacks.onSignalingUnstable({ failCount });
    }
    // An answer, even an error, shows that the transport works, so a new one wouldn't help.
    if (isAnswered(error)) log('skip reopen transport: server responded');
    else if (wasOnReconnectedTransport) log('skip reopen transport: ping on reconnected transport failed');
    else this.reopenTransport();
  }

  stop(): void {
    log('stop');
    this.stopWaitingForTransport?.();
    this.stopWaitingForTransport = undefined;
    this.isPingOnReconnectedTransport = false;
    this.events.trigger('stopped');
    this.markStable();
  }

  private reopenTransport(): void {
    // Listens before reopening, so the connection can't come up unnoticed. Repeated reopenings
    // share one listener, and so lead to one ping.
    this.stopWaitingForTransport ??= this.connectionManager.once('connected', () => {
      log('transport connected: ping immediately');
      this.stopWaitingForTransport = undefined;
      this.isPingOnReconnectedTransport = true;
      this.pingRequester.pingImmediately();
    });
    this.connectionManager.reopenTransport();
  }

  private markStable(): void {
    if (!this.isUnstable) return;
    this.isUnstable = false;
    this.stopWaitingForNextCall?.();
    this.callbacks.onSignalingRestored();
  }
}
