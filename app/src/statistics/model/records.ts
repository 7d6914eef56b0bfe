/*
 * Turns raw connector reports into observable records that hold the latest values and the figures
 * derived from them. A report passes through readReport, which settles names and types, and is
 * compared with what the record still holds before it replaces that. Bitrate and recent loss
 * depend on this order, so they are worked out first and kept as volatile state, while durations
 * and total loss are computed on reading. A received video differs in that it keeps one report for
 * each stream id and sums their counters.
 */
import type { CollectedStatistics } from '@pelora/voxlane';
import { type IType, types } from 'mobx-state-tree';

import {
  calcBitrate,
  calcDurationTime,
  calcPercentageLost,
  createRecentPacketsLostCalculator,
  getReportTime,
} from './formulas';
import { readNumber, readReport, type Report, type ReportKind } from './readReport';

type ReportProperties = { [Name in keyof Required<Report>]: IType<Report[Name], Report[Name], Report[Name]> };

/**
 * The start comes from the clock of the reports, so that durations subtract like from like.
 */
const withStartTime = (self: { startedTimestamp: number }) => ({
  updateStartedTimestamp() {
    self.startedTimestamp = getReportTime();
  },
});

/** Keeps the latest report of one kind. */
export function defineRecord(kind: ReportKind) {
  // Reading no report yields every field of the kind with its default, so the model declares
  // exactly the names that setStatistics assigns later.
  const properties = Object.entries(readReport(kind)).map(([name, unset]) => [name, types.frozen(unset)]);
  return types
    .model(kind, Object.fromEntries(properties) as ReportProperties)
    .volatile(() => ({ startedTimestamp: getReportTime() }))
    .views((self) => ({
      // With no report the timestamp is 0 and the difference far below zero, which reads as
      // 00:00:00.
      get durationTime() {
        return calcDurationTime({ startedTimestamp: self.startedTimestamp, timestamp: self.timestamp ?? 0 });
      },
    }))
    .actions(withStartTime)
    .actions((self) => ({
      setStatistics(report?: unknown) {
        // The report read has all fields, unset ones too, so nothing of the previous report
        // survives.
        Object.assign(self, readReport(kind, report));
      },
    }));
}

/**
 * Without a last report calcBitrate falls back to a last timestamp of 0 and gives 0kbps. With one,
 * 125000 more bytes in 1000 ms are 1000kbps.
 */
const measureBitrate = (counter: 'bytesReceived' | 'bytesSent', last: Report | undefined, next: Report) =>
  calcBitrate({
    currentBytes: next[counter],
    currentTimestamp: next.timestamp,
    lastBytes: last?.[counter],
    lastTimestamp: last?.timestamp,
  });

const formatResolution = ({ frameWidth, frameHeight }: Report = {}) =>
  frameWidth === undefined || frameHeight === undefined ? undefined : `${frameWidth}x${frameHeight}`;

/** Gives the recent loss after one more report. Its windows lie end to end; without a value so far, a new one begins. */
function createRecentLoss() {
  const calculator = createRecentPacketsLostCalculator();
  return (shown: string | undefined, { packetsLost, packetsReceived, timestamp }: Report): string => {
    // The first report only opens a window and shows 0%. Say it has 10 lost and 100 received: a
    // report 6 s later gives undefined and leaves 0%, and one at 7.5 s with 12 and 198 gives 2 of
    // 98, or 2%, and opens the next window.
    const next =
      shown === undefined
        ? '0%'
        : calculator.calcPercentageLostRecent({ currentLost: packetsLost, currentTotal: packetsReceived, timestamp });
    if (next !== undefined) {
      calculator.updatePacketsLostStartedParams({
        lastLostUpdated: packetsLost,
        lastTotalUpdated: packetsReceived,
        startedTimestampUpdated: timestamp,
      });
    }
    return next ?? shown ?? '0%';
  };
}

type HeldValues = { bitrate: string | undefined; percentagePacketsLostRecent: string | undefined };
/**
 * Clearing the recent loss also restarts its window, because createRecentLoss takes an undefined
 * value as the sign to begin anew.
 */
const noHeldValues = (): HeldValues => ({ bitrate: undefined, percentagePacketsLostRecent: undefined });

export const AudioInboundRtp = defineRecord('audioInboundRtp')
  .volatile(noHeldValues)
  .views((self) => ({
    get percentagePacketsLost() {
      return calcPercentageLost({ total: self.packetsReceived ?? 0, lost: self.packetsLost ?? 0 });
    },
  }))
  .actions((self) => {
    const advanceRecentLoss = createRecentLoss();
    return {
      setStatistics(report?: unknown) {
        const next = readReport('audioInboundRtp', report);
        // Here self is still the last report. After the assignment below, both would be the same
        // and the bitrate 0kbps. This action replaces the one from defineRecord, so it has to
        // store the report itself.
        self.bitrate = measureBitrate('bytesReceived', self, next);
        self.percentagePacketsLostRecent = advanceRecentLoss(self.percentagePacketsLostRecent, next);
        Object.assign(self, next);
      },
      reset() {
        Object.assign(self, noHeldValues());
      },
    };
  });

const defineOutboundRtp = (kind: ReportKind, hasRestarted?: (last: Report, next: Report) => boolean) =>
  defineRecord(kind)
    .volatile((): Pick<HeldValues, 'bitrate'> => ({ bitrate: undefined }))
    .actions((self) => ({
      setStatistics(report?: unknown) {
        const next = readReport(kind, report);
        // The check compares with the last report and so comes before the assignment.
        if (hasRestarted?.(self, next)) self.updateStartedTimestamp();
        self.bitrate = measureBitrate('bytesSent', self, next);
        Object.assign(self, next);
      },
      reset() {
        self.bitrate = undefined;
      },
    }));

/** The first report, or the sender has a new source and counts anew. */
const hasVideoRestarted = (last: Report, next: Report) =>
  last.type === undefined ||
  (next.mediaSourceId !== last.mediaSourceId && (next.packetsSent ?? 0) < (last.packetsSent ?? 0));

export const AudioOutboundRtp = defineOutboundRtp('audioOutboundRtp');
export const VideoOutboundRtp = defineOutboundRtp('videoOutboundRtp', hasVideoRestarted).views((self) => ({
  get resolution() {
    return formatResolution(self);
  },
}));

/** The reports of all streams that one received video has had. The counters are their sums. */
export const VideoInboundRtps = types
  .model('VideoInboundRtps', {
    _items: types.map(types.frozen<Report>()),
    /** The id of the report that came last. */
    currentInboundRtp: types.maybe(types.string),
  })
  .volatile(() => ({ startedTimestamp: getReportTime(), ...noHeldValues() }))
  .views((self) => ({
    get inboundRtps() {
      return [...self._items.values()];
    },
    get isEmptyInboundRtps() {
      return self._items.size === 0;
    },
    // Undefined before the first report with an id and after a reset; the views below then fall
    // back to unset values or a timestamp of 0.
    get current() {
      return self.currentInboundRtp === undefined ? undefined : self._items.get(self.currentInboundRtp);
    },
  }))
  .views((self) => {
    // A stream that has ended keeps its last report in the map, so its share stays in the sum: 100
    // packets from one and 10 from the next are 110.
    const sum = (counter: 'packetsReceived' | 'packetsLost' | 'bytesReceived') =>
      self.inboundRtps.reduce((total, report) => total + (report[counter] ?? 0), 0);
    return {
      get id() {
        return self.current?.id;
      },
      get type() {
        return self.current?.type;
      },
      get timestamp() {
        return self.current?.timestamp ?? 0;
      },
      get resolution() {
        return formatResolution(self.current);
      },
      get durationTime(): string {
        return calcDurationTime({ startedTimestamp: self.startedTimestamp, timestamp: this.timestamp });
      },
      get packetsReceived() {
        return sum('packetsReceived');
      },
      get packetsLost() {
        return sum('packetsLost');
      },
      get bytesReceived() {
        return sum('bytesReceived');
      },
      get percentagePacketsLost() {
        return calcPercentageLost({ total: sum('packetsReceived'), lost: sum('packetsLost') });
      },
    };
  })
  .actions(withStartTime)
  .actions((self) => {
    const advanceRecentLoss = createRecentLoss();
    return {
      setStatistics(report?: unknown) {
        const next = readReport('videoInboundRtp', report);
        // This has to run before the map is filled. Until a report with an id arrives, each call
        // moves the start on, so the duration counts from that report.
        if (self.isEmptyInboundRtps) self.updateStartedTimestamp();
        // The counters of two streams can't be compared: bitrate and recent loss begin anew with each.
        const isOtherStream = next.id !== undefined && next.id !== self.id;
        const recentLoss = isOtherStream ? undefined : self.percentagePacketsLostRecent;
        self.bitrate = measureBitrate('bytesReceived', isOtherStream ? undefined : self.current, next);
        self.percentagePacketsLostRecent = advanceRecentLoss(recentLoss, next);
        // Without an id there is no stream to file the report under. The totals and the current
        // stream stay as they are, though bitrate and recent loss have been updated; with no
        // report at all the bitrate falls to 0kbps.
        if (next.id === undefined) return;
        self._items.set(next.id, next);
        self.currentInboundRtp = next.id;
      },
      reset() {
        Object.assign(self, noHeldValues());
        self.currentInboundRtp = undefined;
        self._items.clear();
      },
    };
  });

type SourceItem = { rtpTimestamp?: number; source?: number; timestamp?: number };

export const SynchronizationSources = types
  .model('SynchronizationSources', { item: types.frozen<SourceItem>({}), trackIdentifier: types.maybe(types.string) })
  .actions((self) => ({
    // The item is exchanged as a whole, and without one its three numbers become undefined. Unlike
    // the other records it has no timestamp of 0 to start from.
    setStatistics({ item, trackIdentifier }: CollectedStatistics['inbound']['audio']['synchronizationSources'] = {}) {
      self.trackIdentifier = trackIdentifier;
      self.item = {
        rtpTimestamp: readNumber(item?.rtpTimestamp),
        source: readNumber(item?.source),
        timestamp: readNumber(item?.timestamp),
      };
    },
  }));
