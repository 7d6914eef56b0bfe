/*
 * Turns the network's events into requests to reconnect or to stop the connection, without
 * touching the connection itself. Online and change events go through applyPolicy, each with its
 * own policy, while an offline event starts a timer that an online event or stop cancels. The
 * parameters given last are the ones a reconnect uses.
 */
import { TimeoutRequester } from '@pelora/timeout-requester';

import { createConnectorLogger } from '../logger';
import type { AutoConnectParameters } from './autoConnectorStatus';
import type { NetworkEventsSubscriber } from './networkEventsSubscriber';

const log = createConnectorLogger('AutoConnectorManager: NetworkEventsReconnector');

/** "probe" reconnects only when the server can't be reached over the connection that there is. */
export type NetworkEventPolicy = 'ignore' | 'reconnect' | 'probe';

type NetworkReason = 'network-online' | 'network-change';

type Options = {
  subscriber: NetworkEventsSubscriber;
  offlineGraceMs?: number;
  onChangePolicy?: NetworkEventPolicy;
  onOnlinePolicy?: NetworkEventPolicy;
  /** False asks for a reconnect. */
  probe?: () => Promise<boolean>;
  requestReconnect: (parameters: AutoConnectParameters, reason: NetworkReason) => void;
  stopConnection: () => void;
};

/** Lets the connection follow the network: gone with it, and back with it. */
export class NetworkEventsReconnector {
  private parameters: AutoConnectParameters | undefined;
  private readonly offlineTimer = new TimeoutRequester();
  private isSubscribed = false;
  private isProbing = false;

  constructor(private readonly options: Options) {}

  /**
   * A second start only swaps the parameters, so the events are never subscribed to twice.
   */
  start(parameters: AutoConnectParameters): void {
    this.parameters = parameters;
    if (this.isSubscribed) return;
    this.isSubscribed = true;
    this.options.subscriber.subscribe({
      onChange: () => this.handleChange(),
      onOnline: () => this.handleOnline(),
      onOffline: () => this.handleOffline(),
    });
  }

  setParameters(parameters: AutoConnectParameters): void {
    this.parameters = parameters;
  }

  stop(): void {
    this.offlineTimer.cancelRequest();
    if (!this.isSubscribed) return;
    this.isSubscribed = false;
    this.options.subscriber.unsubscribe();
    // A probe may still be running at this point. Without parameters its result can't lead to a
    // reconnect.
    this.parameters = undefined;
  }

  private handleOnline(): void {
    const { onOnlinePolicy: policy = 'probe' } = this.options;
    log('network online', { policy });
    // Cancelled whatever the policy is, even "ignore". With the default of 2000 ms, a gap of 1500
    // ms leaves the connection alone, while one of 2500 ms has already stopped it.
    this.offlineTimer.cancelRequest();
    void this.applyPolicy(policy, 'network-online');
  }

  /** The network may also change to none at all, so the wait for its return goes on. */
  private handleChange(): void {
    const { onChangePolicy: policy = 'probe' } = this.options;
    log('network change', { policy });
    void this.applyPolicy(policy, 'network-change');
  }

  private handleOffline(): void {
    const { offlineGraceMs: graceMs = 2000 } = this.options;
    log('network offline, scheduling disconnect', { graceMs });
    this.offlineTimer.request(() => {
      log('network offline grace window elapsed, stopping active connection');
      this.options.stopConnection();
    }, graceMs);
  }

  private async applyPolicy(policy: NetworkEventPolicy, reason: NetworkReason): Promise<void> {
    if (policy === 'ignore') {
      log('policy=ignore, skipping', { reason });
      return;
    }
    // With no probe given there is no way to find out, so "probe" acts like "reconnect".
    if (policy === 'reconnect' || !this.options.probe) {
      this.requestReconnect(reason);
      return;
    }
    // Online and change events often come together. The later one is dropped whatever its reason,
    // and the running probe answers for both under the reason it began with.
    if (this.isProbing) {
      log('probe already in flight, skipping duplicate', { reason });
      return;
    }
    this.isProbing = true;
    // Starts as false, so a probe that throws counts as a server that can't be reached.
    let isReachable = false;
    try {
      isReachable = await this.options.probe();
      log('probe result', { reason, isReachable });
    } catch (error) {
      log('probe threw, requesting reconnect', { reason, error });
    }
    // Cleared after a failure too, since the error was caught above. Otherwise no later event
    // could probe again.
    this.isProbing = false;
    if (!isReachable) this.requestReconnect(reason);
  }

  private requestReconnect(reason: NetworkReason): void {
    if (this.parameters) this.options.requestReconnect(this.parameters, reason);
    else log('skipping reconnect: no parameters', { reason });
  }
}
