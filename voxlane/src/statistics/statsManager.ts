/*
 * Keeps the last two statistics readings of a call and derives from their difference whether video
 * arrives, stalls or is sent. `StatsPeerConnection` does the reading, and call events start,
 * restart and stop it. Each `collected` event first passes through `take`, which shifts the
 * readings and reports a notable bitrate change to the server. The getters compute their answers
 * from the two kept readings on demand, so they are only as fresh as the last event. Stopping
 * drops both readings, so that totals from before and after are never compared.
 */
import { TimeoutRequester } from '@pelora/timeout-requester';

import type { ApiManager } from '../api/apiManager';
import type { StatsEvents } from '../bus/statisticsEvents';
import { EventsFacade } from '../bus/eventsFacade';
import type { CallManager } from '../calls/callManager';
import { createConnectorLogger } from '../logger';
import type { CollectedStatistics } from './collectedStatistics';
import {
  extractOutboundVideoStatsSnapshot,
  isOutboundVideoSent,
  OUTBOUND_VIDEO_STRICTNESS_THRESHOLDS,
  type OutboundVideoStrictness,
} from './outboundVideo';
import { StatsPeerConnection } from './statsPeerConnection';

const log = createConnectorLogger('StatsManager');

const WAIT_OUTBOUND_VIDEO_PACKETS_TIMEOUT = 5000;
/** So many packets hold a picture, if any do. */
const MIN_RECEIVED_PACKETS = 500;
/**
 * A share of the previous value, so 0.25 is a quarter up or down.
 */
const NOTABLE_BITRATE_CHANGE = 0.25;

export type WaitForOutboundVideoOptions = { timeout?: number; strictness?: OutboundVideoStrictness };

/** Reads the statistics while a call is up, and knows from the last two readings how its video fares. */
export class StatsManager extends EventsFacade<StatsEvents> {
  readonly statsPeerConnection: StatsPeerConnection;
  availableStats: CollectedStatistics | undefined;
  /**
   * Undefined until a second reading has come since the last start or stop; code that compares
   * must allow for that.
   */
  previousAvailableStats: CollectedStatistics | undefined;
  private readonly callManager: Pick<CallManager, 'on' | 'getActivePeerConnection' | 'getRemoteStreams'>;
  private readonly apiManager: Pick<ApiManager, 'sendStats'>;

  constructor({
    callManager,
    apiManager,
  }: {
    callManager: Pick<CallManager, 'on' | 'getActivePeerConnection' | 'getRemoteStreams'>;
    apiManager: Pick<ApiManager, 'sendStats'>;
  }) {
    const statsPeerConnection = new StatsPeerConnection(() => callManager.getRemoteStreams());
    // The manager shares the event set of its reader, so a listener on either hears the same
    // events. The reader is built in a local constant because `this` cannot be used before
    // `super`.
    super(statsPeerConnection.events);
    this.statsPeerConnection = statsPeerConnection;
    this.callManager = callManager;
    this.apiManager = apiManager;
    // First of all listeners, so that the others find the new values here.
    this.on('collected', (statistics) => this.take(statistics));
    callManager.on('peerconnection:confirmed', () => this.start());
    // These events change what is received, so the readings begin anew and the totals of one
    // stream are not measured against another's.
    for (const name of ['recv-session-started', 'recv-session-ended', 'recv-quality-changed'] as const) {
      callManager.on(name, () => this.restart(name));
    }
    callManager.on('failed', () => this.stop('call-ended'));
    callManager.on('ended', () => this.stop('call-ended'));
  }

  /** Bits per second. */
  get availableIncomingBitrate(): number | undefined {
    return this.availableStats?.inbound.additional.candidatePair?.availableIncomingBitrate;
  }

  get previousAvailableIncomingBitrate(): number | undefined {
    return this.previousAvailableStats?.inbound.additional.candidatePair?.availableIncomingBitrate;
  }

  get isFramesReceived(): boolean {
    return this.hasNew('framesReceived');
  }

  get isFramesDecoded(): boolean {
    return this.hasNew('framesDecoded');
  }

  /**
   * Also true before any reading has come, so by itself it does not prove a problem;
   * `isInvalidInboundFrames` asks for packets as well.
   */
  get isEmptyInboundFrames(): boolean {
    return !this.isFramesReceived || !this.isFramesDecoded;
  }

  /**
   * The minimum applies to the total, not to the growth: 499 to 500 counts, as does 500 to 501,
   * but 400 to 499 or 600 to 600 does not.
   */
  get isReceivingPackets(): boolean {
    return this.hasNew('packetsReceived', MIN_RECEIVED_PACKETS);
  }

  /** Packets come, but no pictures. */
  get isInvalidInboundFrames(): boolean {
    return this.isEmptyInboundFrames && this.isReceivingPackets;
  }

  /** Nothing has ever come. */
  get isNoInboundVideoTraffic(): boolean {
    // A missing report gives false, since undefined is not 0: nothing known is not the same as
    // nothing received.
    return this.inboundVideo?.packetsReceived === 0 && this.inboundVideo.bytesReceived === 0;
  }

  /** Something came, and now nothing does. */
  get isInboundVideoStalled(): boolean {
    const last = this.inboundVideo;
    const previous = this.previousInboundVideo;
    // Without this check two missing reports would compare as equal and pass for a stall.
    const isKnown = [last, previous].every(
      (report) => report?.packetsReceived !== undefined && report.bytesReceived !== undefined,
    );
    // 0 after 0 is left to `isNoInboundVideoTraffic`. So 10 after 10 is a stall, while 0 after 10
    // is not, as the totals differ.
    if (!isKnown || (previous?.packetsReceived === 0 && previous.bytesReceived === 0)) return false;
    return last?.packetsReceived === previous?.packetsReceived && last?.bytesReceived === previous?.bytesReceived;
  }

  start(): void {
    // The connection is looked up anew for each reading, so a replaced one is picked up without a
    // restart.
    this.statsPeerConnection.start(() => this.callManager.getActivePeerConnection());
  }

  stop(reason: string): void {
    // The reader stops first, and the readings are cleared after its `stopped` event has been
    // triggered.
    this.statsPeerConnection.stop({ reason });
    this.availableStats = undefined;
    this.previousAvailableStats = undefined;
  }

  restart(reason: string): void {
    this.stop(reason);
    this.start();
  }

  /** Resolves when the server can see the track, after it has taken the place of another. */
  async waitForOutboundVideoPackets(
    trackId: string,
    { timeout = WAIT_OUTBOUND_VIDEO_PACKETS_TIMEOUT, strictness = 'normal' }: WaitForOutboundVideoOptions = {},
  ): Promise<void> {
    // The older reading is preferred, so that growth already visible in the last one counts, and
    // the check below may succeed without waiting.
    const baseline = extractOutboundVideoStatsSnapshot(this.previousAvailableStats ?? this.availableStats);
    const isSent = () =>
      isOutboundVideoSent({
        trackId,
        strictness,
        baseline,
        previous: extractOutboundVideoStatsSnapshot(this.previousAvailableStats),
        last: extractOutboundVideoStatsSnapshot(this.availableStats),
      });
    if (isSent()) return;

    const { requiredConsecutivePositiveSamples } = OUTBOUND_VIDEO_STRICTNESS_THRESHOLDS[strictness];
    // Counts good readings in a row; a single bad one sets it back to 0.
    let positiveSamples = 0;
    await new Promise<void>((resolve, reject) => {
      const timer = new TimeoutRequester();
      // This listener was added after the one in the constructor, so `take` has already stored the
      // new reading when `isSent` looks at it.
      const stopListening = this.on('collected', () => {
        positiveSamples = isSent() ? positiveSamples + 1 : 0;
        if (positiveSamples < requiredConsecutivePositiveSamples) return;
        timer.cancelRequest();
        stopListening();
        resolve();
      });
      // Stopping the manager does not end the wait: with no more readings, it is this timer that
      // rejects. Either outcome removes the listener, so nothing stays subscribed.
      timer.request(() => {
        stopListening();
        reject(new Error(`Timed out waiting for outbound-rtp packets with video track ${trackId}`));
      }, timeout);
    });
  }

  private get inboundVideo() {
    return this.availableStats?.inbound.video.inboundRtp;
  }

  private get previousInboundVideo() {
    return this.previousAvailableStats?.inbound.video.inboundRtp;
  }

  /**
   * A missing count is taken as 0 and falls below `least`. New means different from the previous
   * reading, so a count that fell, as after a reset to a smaller total, is new too; so is one with
   * no predecessor.
   */
  private hasNew(member: 'framesReceived' | 'framesDecoded' | 'packetsReceived', least = 1): boolean {
    const count = this.inboundVideo?.[member] ?? 0;
    return count >= least && count !== this.previousInboundVideo?.[member];
  }

  private take(statistics: CollectedStatistics): void {
    // Shift before storing, or both fields would hold the same reading and no change could be
    // seen.
    this.previousAvailableStats = this.availableStats;
    this.availableStats = statistics;
    const { availableIncomingBitrate, previousAvailableIncomingBitrate: previous } = this;
    // The first reading after a start or stop has no predecessor, so nothing is sent for it.
    if (availableIncomingBitrate === undefined || previous === undefined) return;
    if (!hasChangedNotably(availableIncomingBitrate, previous)) return;
    // Not awaited: a failed request is only logged and does not hold up the readings.
    this.apiManager.sendStats({ availableIncomingBitrate }).catch(log.resolveDebugByMessage('Failed to send stats'));
  }
}

/**
 * From 2,000,000 down to 1,500,000 is exactly 0.25 and counts; from 1,500,000 up to 1,850,000 is
 * about 0.23 and does not. A previous 0 would mean dividing by zero, so from there any positive
 * bitrate counts.
 */
function hasChangedNotably(bitrate: number, previous: number): boolean {
  return previous === 0 ? bitrate > 0 : Math.abs(bitrate - previous) / previous >= NOTABLE_BITRATE_CHANGE;
}
