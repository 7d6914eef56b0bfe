/*
 * Watches the statistics for trouble with the main incoming video and reports it once it has
 * lasted. With each 'collected' event `judge` takes a snapshot, passes it on and looks for a
 * problem in it; the same problem has to turn up in enough readings in a row before it is told. A
 * clean reading resolves a told problem, and an event of the call that replaces the stream resets
 * it. The count, the reason and the told flag belong together, and `forgetProblem` clears all
 * three at once.
 */
import { EventSet } from '../bus/eventSet';
import { EventsFacade } from '../bus/eventsFacade';
import {
  type HealthSnapshot,
  type InboundVideoProblem,
  MAIN_STREAM_HEALTH_EVENT_NAMES,
  type MainStreamHealthEvents,
} from '../bus/statisticsEvents';
import type { CallManager } from '../calls/callManager';
import type { StatsManager } from './statsManager';

const DEFAULT_MIN_CONSECUTIVE_PROBLEM_SAMPLES_COUNT = 3;

/** With any of these, the stream becomes another one. */
const RESET_CAUSES = [
  'peerconnection:confirmed',
  'recv-session-started',
  'recv-session-ended',
  'recv-quality-changed',
  'failed',
  'ended',
] as const;

/**
 * The order decides which reason is given when several hold. A stalled video without traffic is
 * reported as 'inbound-video-stalled', and stays the same problem while that flag holds.
 */
function findProblem(snapshot: HealthSnapshot): InboundVideoProblem | undefined {
  if (snapshot.isInboundVideoStalled) return 'inbound-video-stalled';
  if (snapshot.isNoInboundVideoTraffic) return 'no-inbound-video-traffic';
  // A track that isn't muted still shows pictures, whatever the counts say.
  return snapshot.isMutedMainVideoTrack && snapshot.isInvalidInboundFrames ? 'invalid-inbound-frames' : undefined;
}

/** Tells when the room's picture has been missing for several readings in a row, and when it is back. */
export class MainStreamHealthMonitor extends EventsFacade<MainStreamHealthEvents> {
  /**
   * The `!` is needed because the constructor sets it through the setter, which also checks the
   * range.
   */
  private minConsecutiveProblemSamplesCount!: number;
  private consecutiveProblemSamplesCount = 0;
  private currentProblemReason: InboundVideoProblem | undefined;
  private hasEmittedCurrentProblem = false;

  constructor(
    private readonly statsManager: Pick<
      StatsManager,
      'on' | 'isInvalidInboundFrames' | 'isNoInboundVideoTraffic' | 'isInboundVideoStalled'
    >,
    private readonly callManager: Pick<CallManager, 'on' | 'getMainRemoteStream'>,
    minConsecutiveProblemSamplesCount = DEFAULT_MIN_CONSECUTIVE_PROBLEM_SAMPLES_COUNT,
  ) {
    super(new EventSet(MAIN_STREAM_HEALTH_EVENT_NAMES));
    this.setMinConsecutiveProblemSamplesCount(minConsecutiveProblemSamplesCount);
    statsManager.on('collected', () => this.judge());
    for (const resetCause of RESET_CAUSES) callManager.on(resetCause, () => this.reset(resetCause));
  }

  get mainVideoTrack(): MediaStreamTrack | undefined {
    return this.callManager.getMainRemoteStream()?.getVideoTracks()[0];
  }

  /**
   * False when there is no track, so 'invalid-inbound-frames' can't be found before the main
   * stream has a video track.
   */
  get isMutedMainVideoTrack(): boolean {
    return this.mainVideoTrack?.muted ?? false;
  }

  get healthSnapshot(): HealthSnapshot {
    const { isInvalidInboundFrames, isNoInboundVideoTraffic, isInboundVideoStalled } = this.statsManager;
    return {
      isMutedMainVideoTrack: this.isMutedMainVideoTrack,
      isInvalidInboundFrames,
      isNoInboundVideoTraffic,
      isInboundVideoStalled,
    };
  }

  /** Begins to count anew. */
  setMinConsecutiveProblemSamplesCount(count: number): void {
    // `Number.isInteger` also turns away NaN, infinity and fractions. With a valid count, a
    // problem already told is dropped without an event; if it goes on, it is told again after
    // `count` more readings.
    if (!Number.isInteger(count) || count < 1) {
      throw new Error('minConsecutiveProblemSamplesCount should be a positive integer');
    }
    this.minConsecutiveProblemSamplesCount = count;
    this.forgetProblem();
  }

  private judge(): void {
    const snapshot = this.healthSnapshot;
    this.events.trigger('health-snapshot', snapshot);
    const reason = findProblem(snapshot);
    // After two bad readings of three, a good one sets the count back to 0 and triggers nothing
    // more, since nothing had been told that could be resolved.
    if (!reason) {
      const resolved = this.forgetProblem();
      if (resolved) this.events.trigger('inbound-video-problem-resolved', { ...snapshot, reason: resolved });
      return;
    }
    // Another reason starts its own count, and the old one goes without a 'resolved' event because
    // the picture is still missing. Two stalled readings followed by one without traffic leave the
    // count at 1, not 3.
    if (reason !== this.currentProblemReason) {
      this.forgetProblem();
      this.currentProblemReason = reason;
    }
    this.consecutiveProblemSamplesCount += 1;
    const { consecutiveProblemSamplesCount } = this;
    // With the default of 3, the first two readings are silent, the third triggers the event with
    // a count of 3, and the later ones are held back by the flag, though the count goes on.
    if (this.hasEmittedCurrentProblem || consecutiveProblemSamplesCount < this.minConsecutiveProblemSamplesCount) {
      return;
    }
    this.hasEmittedCurrentProblem = true;
    this.events.trigger('inbound-video-problem-detected', { ...snapshot, consecutiveProblemSamplesCount, reason });
  }

  private reset(resetCause: string): void {
    // A problem that was still being counted disappears silently; listeners hear of a reset only
    // for what they had been told.
    const reason = this.forgetProblem();
    if (reason) this.events.trigger('inbound-video-problem-reset', { reason, resetCause });
  }

  /** Gives the problem if it had been told. */
  private forgetProblem(): InboundVideoProblem | undefined {
    // Has to be read before the lines below clear it.
    const reason = this.hasEmittedCurrentProblem ? this.currentProblemReason : undefined;
    this.currentProblemReason = undefined;
    this.consecutiveProblemSamplesCount = 0;
    this.hasEmittedCurrentProblem = false;
    return reason;
  }
}
