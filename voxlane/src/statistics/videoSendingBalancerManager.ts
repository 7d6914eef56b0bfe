/*
 * Starts balancing the sent video some time after a connection is confirmed or receiving ends, and
 * stops it when receiving begins or the call is over. Call events lead to `scheduleBalancing` or
 * `stopBalancing`; the timer of the former calls `startBalancing`, which balances once and then
 * subscribes the balancer to further changes. The balancing itself is done by
 * `VideoSendingBalancer`. A counter of stops lets a start notice that it was overtaken while it
 * waited.
 */
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { ApiEvents } from '../bus/apiEvents';
import { EventSet, type EventSource } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import { VIDEO_BALANCER_EVENT_NAMES, type VideoBalancerEvents } from '../bus/statisticsEvents';
import type { CallManager } from '../calls/callManager';
import { createConnectorLogger } from '../logger';
import { VideoSendingBalancer, type VideoSendingBalancerOptions } from '../media/videoSendingBalancer';

const log = createConnectorLogger('VideoSendingBalancerManager');

const DEFAULT_BALANCING_START_DELAY = 10_000;

export type VideoBalancerOptions = Omit<VideoSendingBalancerOptions, 'hasSavedBitrate'> & {
  /** How long in ms a new call is left alone, since the browser itself still looks for its bitrate. */
  balancingStartDelay?: number;
};

/** Decides when the bitrate of the main camera is balanced: in a call that sends, once it has settled. */
export class VideoSendingBalancerManager extends EventsFacade<VideoBalancerEvents> {
  isBalancingActive = false;
  private readonly videoSendingBalancer: VideoSendingBalancer;
  private readonly balancingStartDelay: number;
  private readonly startTimer = new TimeoutRequester();
  /** A start that is still balancing must not outlive a stop. */
  private stops = 0;

  constructor(
    callManager: Pick<CallManager, 'on' | 'connection' | 'hasSavedBitrate'>,
    apiManager: EventSource<ApiEvents>,
    { balancingStartDelay = DEFAULT_BALANCING_START_DELAY, onSetParameters, ...options }: VideoBalancerOptions = {},
  ) {
    super(new EventSet(VIDEO_BALANCER_EVENT_NAMES));
    this.balancingStartDelay = balancingStartDelay;
    // The connection is handed over as a function, so the balancer finds the current one even
    // after it was replaced.
    this.videoSendingBalancer = new VideoSendingBalancer(apiManager, () => callManager.connection, {
      ...options,
      hasSavedBitrate: (sender) => callManager.hasSavedBitrate(sender),
      // Stands after the spread options and wraps the caller's own callback, which was taken out
      // of them above; so both the event and the callback are served.
      onSetParameters: (parameters) => {
        this.events.trigger('parameters-updated', parameters);
        onSetParameters?.(parameters);
      },
    });
    for (const name of ['peerconnection:confirmed', 'recv-session-ended'] as const) {
      callManager.on(name, () => this.scheduleBalancing());
    }
    for (const name of ['recv-session-started', 'recv-quality-changed', 'ended', 'failed'] as const) {
      callManager.on(name, () => this.stopBalancing());
    }
  }

  get isBalancingScheduled(): boolean {
    return this.startTimer.requested;
  }

  async startBalancing(): Promise<void> {
    // Guards only a start that has finished; one still waiting for `balance` has not set the flag
    // yet.
    if (this.isBalancingActive) return;
    // A start by hand takes the place of the scheduled one, which would otherwise follow later.
    this.startTimer.cancelRequest();
    const { stops } = this;
    await this.videoSendingBalancer.balance();
    // If a stop came during the wait, the counter has moved, say from 0 to 1. Subscribing now
    // would leave the balancer listening after the stop. If `balance` rejects, this line is not
    // reached and the manager stays inactive.
    if (stops !== this.stops) return;
    this.videoSendingBalancer.subscribe();
    this.isBalancingActive = true;
    this.events.trigger('balancing-started', { delay: this.balancingStartDelay });
  }

  /**
   * Works in any state: it ends a scheduled start, one under way and active balancing alike, and
   * triggers `balancing-stopped` even if there was nothing to stop.
   */
  stopBalancing(): void {
    this.stops += 1;
    this.startTimer.cancelRequest();
    this.videoSendingBalancer.unsubscribe();
    this.isBalancingActive = false;
    this.events.trigger('balancing-stopped', {});
  }

  /** Once and at once, however things stand. */
  balance(): ReturnType<VideoSendingBalancer['balance']> {
    return this.videoSendingBalancer.balance();
  }

  private scheduleBalancing(): void {
    const delay = this.balancingStartDelay;
    // A further request replaces the pending one, so repeated events push the start back:
    // scheduled at 0 and again at 5 seconds, it comes at 15.
    this.startTimer.request(() => {
      // `startBalancing` returns before its own cancel when balancing is already active, so the
      // timer is cleared here to make `isBalancingScheduled` false in that case too.
      this.startTimer.cancelRequest();
      this.startBalancing().catch(log.resolveDebugByMessage('startBalancing: error'));
    }, delay);
    this.events.trigger('balancing-scheduled', { delay });
  }
}
