import { getTimer } from '@pelora/utils';

const RECENT_PACKETS_LOST_PERIOD = 7000;

/** `total` is what was received, so more than 100 % can be lost. */
export function calcPercentageLost({ total, lost }: { total: number; lost: number }): string {
  return `${total === 0 ? 0 : Math.round((lost * 1000) / total) / 10}%`;
}

export function calcBitrate({ currentBytes = 0, lastBytes = 0, currentTimestamp = 0, lastTimestamp = 0 }): string {
  const elapsed = currentTimestamp - lastTimestamp;
  const bitsPerMillisecond = lastTimestamp > 0 && elapsed > 0 ? ((currentBytes - lastBytes) * 8) / elapsed : 0;
  return `${Math.max(0, Math.round(bitsPerMillisecond))}kbps`;
}

/** By the clock of the browser's reports, which stands still while the computer sleeps. */
export const getReportTime = () => performance.timeOrigin + performance.now();

export function calcDurationTime({ startedTimestamp, timestamp }: { startedTimestamp: number; timestamp: number }) {
  return getTimer({ durationMS: timestamp - startedTimestamp, maxPeriod: 'hours' }) ?? '00:00:00';
}

/** The loss within a window of time, once that is long enough to tell. */
export function createRecentPacketsLostCalculator({ lastLost = 0, lastTotal = 0, startedTimestamp = 0 } = {}) {
  let start = { lost: lastLost, total: lastTotal, timestamp: startedTimestamp };
  return {
    updatePacketsLostStartedParams({ lastLostUpdated = 0, lastTotalUpdated = 0, startedTimestampUpdated = 0 }): void {
      start = { lost: lastLostUpdated, total: lastTotalUpdated, timestamp: startedTimestampUpdated };
    },
    calcPercentageLostRecent({ currentLost = 0, currentTotal = 0, timestamp = 0 }): string | undefined {
      if (timestamp - start.timestamp < RECENT_PACKETS_LOST_PERIOD) return undefined;
      return calcPercentageLost({ total: currentTotal - start.total, lost: Math.max(currentLost - start.lost, 0) });
    },
  };
}
