import { createIntervalRequester } from '@pelora/timeout-requester';

import type { CallPort } from '../connection/callPort';
import type { ConnectionManager } from '../connection/connectionManager';
import { createConnectorLogger } from '../logger';

const log = createConnectorLogger('AutoConnectorManager: PingServerRequester');

const PING_INTERVAL = 15_000;
const MAX_FAIL_REQUESTS_COUNT = 2;

export type PingCallbacks = {
  /** Outside a call: pings keep failing. Once, until one succeeds. */
  onFailRequest: () => void;
  onPingSucceeded: () => void;
  onPingFailedInCall: (failure: { failCount: number; error: unknown }) => void;
};

/** Asks the server again and again whether it is there. */
export class PingServerRequester {
  private failRequestsCount = 0;
  private isFailRequestReported = false;
  private callbacks: PingCallbacks | undefined;
  private readonly requester;

  constructor(
    connectionManager: Pick<ConnectionManager, 'ping'>,
    private readonly callManager: Pick<CallPort, 'isCallActive'>,
    /** Also one that rings. */
    private readonly hasCall: () => boolean,
  ) {
    this.requester = createIntervalRequester({
      request: async () => {
        log('ping');
        await connectionManager.ping();
        log('ping success');
      },
      requestInterval: PING_INTERVAL,
      isDontStopOnFail: true,
      onSuccess: () => this.handleSuccess(),
      onFail: (error) => this.handleFailure(error),
    });
  }

  get isStarted(): boolean {
    return this.callbacks !== undefined;
  }

  start(callbacks: PingCallbacks): void {
    log('start');
    this.stop();
    this.callbacks = callbacks;
    this.requester.start();
  }

  /** Gives up a ping on its way, without a word about it. */
  pingImmediately(): void {
    if (this.isStarted) this.requester.start();
  }

  stop(): void {
    log('stop');
    this.callbacks = undefined;
    this.requester.stop();
    this.failRequestsCount = 0;
    this.isFailRequestReported = false;
  }

  private handleSuccess(): void {
    this.failRequestsCount = 0;
    this.isFailRequestReported = false;
    this.callbacks?.onPingSucceeded();
  }

  /** Failures during a call count on, so that the first one after it is reported at once. */
  private handleFailure(error: unknown): void {
    this.failRequestsCount += 1;
    const failCount = this.failRequestsCount;
    log('failRequestsCount', failCount);
    if (this.callManager.isCallActive) {
      log('skip reporting fail request: call is active');
      this.callbacks?.onPingFailedInCall({ failCount, error });
      return;
    }
    // A new connection would end the call, and the old one works. It is due again with the first ping after the ringing.
    if (isAnswered(error) && this.hasCall()) {
      log('skip reporting fail request: a call rings and the server responded');
      return;
    }
    if (failCount < MAX_FAIL_REQUESTS_COUNT || this.isFailRequestReported) {
      const reason = 'failRequestsCount < MAX_FAIL_REQUESTS_COUNT || isFailRequestReported';
      log(reason, failCount, MAX_FAIL_REQUESTS_COUNT, this.isFailRequestReported);
      return;
    }
    this.isFailRequestReported = true;
    log('isFailRequestReported', this.isFailRequestReported);
    this.callbacks?.onFailRequest();
  }
}

/** An error answer also proves that the connection works. */
export function isAnswered(error: unknown): boolean {
  return typeof error === 'object' && error !== null && 'originator' in error && error.originator === 'remote';
}
