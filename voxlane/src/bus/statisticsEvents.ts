/*
 * Declares the events of three separate sets, for collected statistics, video balancing and the
 * health of the main stream, each with a list of its names. `listNames` ties a list to its type,
 * so an event added to the type alone fails the type check. The health events share one snapshot
 * type, which the detected and resolved events extend with a reason.
 */
import type { CollectedStatistics } from '../statistics/collectedStatistics';
import { listNames } from './listNames';

export type StatsEvents = {
  collected: CollectedStatistics;
  stopped: { reason: string };
};

export const STATS_EVENT_NAMES = listNames<StatsEvents>()(['collected', 'stopped']);

export type VideoBalancerEvents = {
  'balancing-scheduled': { delay: number };
  'balancing-started': { delay: number };
  'balancing-stopped': Record<string, never>;
  'parameters-updated': RTCRtpSendParameters;
};

export const VIDEO_BALANCER_EVENT_NAMES = listNames<VideoBalancerEvents>()([
  'balancing-scheduled',
  'balancing-started',
  'balancing-stopped',
  'parameters-updated',
]);

/** How the room's picture arrives. */
export type HealthSnapshot = {
  isMutedMainVideoTrack: boolean;
  isInvalidInboundFrames: boolean;
  isNoInboundVideoTraffic: boolean;
  isInboundVideoStalled: boolean;
};

/**
 * A muted track has a flag in `HealthSnapshot` but no value here, so it can't be given as a
 * `reason`.
 */
export type InboundVideoProblem = 'inbound-video-stalled' | 'no-inbound-video-traffic' | 'invalid-inbound-frames';

export type MainStreamHealthEvents = {
  'health-snapshot': HealthSnapshot;
  /** Once for each problem, however long it lasts. */
  'inbound-video-problem-detected': HealthSnapshot & {
    consecutiveProblemSamplesCount: number;
    reason: InboundVideoProblem;
  };
  'inbound-video-problem-resolved': HealthSnapshot & { reason: InboundVideoProblem };
  /** The call has changed, so that the problem is no longer known. `resetCause` is the call's event. */
  'inbound-video-problem-reset': { reason: InboundVideoProblem; resetCause: string };
};

export const MAIN_STREAM_HEALTH_EVENT_NAMES = listNames<MainStreamHealthEvents>()([
  'health-snapshot',
  'inbound-video-problem-detected',
  'inbound-video-problem-resolved',
  'inbound-video-problem-reset',
]);
