/*
 * Decides from the growth of counters whether a given video track is really being sent.
 * `extractOutboundVideoStatsSnapshot` reduces a reading to the few counts that matter, and
 * `isOutboundVideoSent` compares the last of these with a baseline under one of three degrees of
 * strictness. Nothing is kept between calls: the caller holds the baseline and the earlier
 * reading.
 */
import type { CollectedStatistics } from './collectedStatistics';

export type OutboundVideoStrictness = 'fast' | 'normal' | 'strict';

/** What a track has to have sent before it counts as really sent. */
export const OUTBOUND_VIDEO_STRICTNESS_THRESHOLDS = {
  fast: {
    minPacketsSentDelta: 1,
    minBytesSentDelta: 0,
    minFramesDelta: 0,
    requiredConsecutivePositiveSamples: 1,
  },
  normal: {
    minPacketsSentDelta: 5,
    minBytesSentDelta: 8000,
    minFramesDelta: 3,
    requiredConsecutivePositiveSamples: 1,
  },
  strict: {
    minPacketsSentDelta: 10,
    minBytesSentDelta: 16_000,
    minFramesDelta: 5,
    requiredConsecutivePositiveSamples: 2,
  },
} as const;

export type OutboundVideoSnapshot = {
  trackIdentifier?: string;
  packetsSent?: number;
  bytesSent?: number;
  framesEncoded?: number;
  mediaSourceFrames?: number;
};

/**
 * Gives a snapshot of undefined members when there are no statistics yet, which can serve as a
 * baseline: the counts then start from 0.
 */
export function extractOutboundVideoStatsSnapshot(statistics: CollectedStatistics | undefined): OutboundVideoSnapshot {
  const { outboundRtp, mediaSource } = statistics?.outbound.video ?? {};
  return {
    trackIdentifier: mediaSource?.trackIdentifier,
    packetsSent: outboundRtp?.packetsSent,
    bytesSent: outboundRtp?.bytesSent,
    framesEncoded: outboundRtp?.framesEncoded,
    mediaSourceFrames: mediaSource?.frames,
  };
}

/**
 * A missing value gives undefined, but a missing base counts as 0. The result is negative when the
 * counter has begun anew since the base was taken.
 */
function resolveDelta(value: number | undefined, base = 0): number | undefined {
  return value === undefined ? undefined : value - base;
}

/** Either count may begin anew with a new track, so the one that has grown more tells. */
function resolveFramesDelta(snapshot: OutboundVideoSnapshot, baseline: OutboundVideoSnapshot): number | undefined {
  const encoded = resolveDelta(snapshot.framesEncoded, baseline.framesEncoded);
  const captured = resolveDelta(snapshot.mediaSourceFrames, baseline.mediaSourceFrames);
  // If the encoder's count falls from 300 to 12 while the source goes from 900 to 915, the deltas
  // are -288 and 15, and 15 is taken.
  return encoded === undefined && captured === undefined ? undefined : Math.max(encoded ?? 0, captured ?? 0);
}

/** Whether the track has been sent since `baseline`. `previous` is the reading before `last`. */
export function isOutboundVideoSent({
  trackId,
  strictness,
  baseline,
  previous,
  last,
}: {
  trackId: string;
  strictness: OutboundVideoStrictness;
  baseline: OutboundVideoSnapshot;
  previous: OutboundVideoSnapshot;
  last: OutboundVideoSnapshot;
}): boolean {
  const { minPacketsSentDelta, minBytesSentDelta, minFramesDelta } = OUTBOUND_VIDEO_STRICTNESS_THRESHOLDS[strictness];
  // Checked first, because after a change of track the counts may still be those of the track
  // before.
  if (last.trackIdentifier !== trackId) return false;
  const packets = resolveDelta(last.packetsSent, baseline.packetsSent);
  if (packets === undefined || packets < minPacketsSentDelta) return false;
  // Missing bytes count as no growth, which is enough for 'fast' with its minimum of 0 but not for
  // the other two.
  if ((resolveDelta(last.bytesSent, baseline.bytesSent) ?? 0) < minBytesSentDelta) return false;
  // Leaves before the frames are looked at, so 'fast' also works where no frame counts are
  // reported.
  if (strictness === 'fast') return true;
  const frames = resolveFramesDelta(last, baseline);
  if (frames === undefined || frames < minFramesDelta) return false;
  // A growth of 6 packets, 9000 bytes and 4 frames passes 'normal' (5, 8000, 3), while 'strict'
  // has already failed at 6 packets of 10. When its minimums are met, 'strict' also asks that the
  // sending still goes on.
  return strictness === 'normal' || hasGrown(last, previous);
}

/**
 * One growing member is enough. With equal readings all deltas are 0 and the answer is false,
 * however much was sent since the baseline.
 */
function hasGrown(last: OutboundVideoSnapshot, previous: OutboundVideoSnapshot): boolean {
  const members = ['bytesSent', 'framesEncoded', 'mediaSourceFrames'] as const;
  return members.some((member) => (resolveDelta(last[member], previous[member]) ?? 0) > 0);
}
