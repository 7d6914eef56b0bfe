/*
 * Writes a call's statistics to a JSON file. The stored fields come from a snapshot, which leaves
 * out computed values, so the derived figures are read from the live store and merged in.
 */
import { isValidObject } from '@pelora/utils';
import { getSnapshot } from 'mobx-state-tree';

import type { FileToSave } from '../shared';
import type { CallStatisticsStore } from './model/CallStatistics';

const RECEIVED = ['durationTime', 'percentagePacketsLost', 'percentagePacketsLostRecent', 'bitrate'] as const;
/**
 * Added for the main inbound video only.
 */
const SUMS = ['packetsReceived', 'packetsLost', 'bytesReceived'] as const;
const SENT = ['durationTime', 'bitrate'] as const;

/**
 * Reads through the live object, so computed properties work like stored ones.
 */
const pick = <Source>(source: Source, names: readonly (keyof Source)[]) =>
  Object.fromEntries(names.map((name) => [name, source[name]]));

/** The keys of `computed` come first. */
function merge(computed: unknown, stored: unknown): unknown {
  // Where either side is not an object the stored value wins. Computed { a: 1, b: 2 } with stored
  // { b: 3, c: 4 } gives { a: 1, b: 3, c: 4 }.
  if (!isValidObject(computed) || !isValidObject(stored)) return stored;
  const merged = Object.entries(stored).map(([key, value]) => [key, merge(computed[key], value)]);
  return { ...computed, ...Object.fromEntries(merged) };
}

/** Saves all that the store holds, with the figures that the panel derives from it. */
export function exportCallStatistics(store: CallStatisticsStore, save: (file: FileToSave) => void): void {
  const { inbound, outbound } = store;
  const computed = {
    inbound: {
      audio: { inboundRtp: pick(inbound.audio.inboundRtp, RECEIVED) },
      video: { inboundRtp: pick(inbound.video.inboundRtp, [...SUMS, ...RECEIVED]) },
      secondVideo: { inboundRtp: pick(inbound.secondVideo.inboundRtp, RECEIVED) },
    },
    outbound: {
      audio: { outboundRtp: pick(outbound.audio.outboundRtp, SENT) },
      video: { outboundRtp: pick(outbound.video.outboundRtp, SENT) },
      secondVideo: { outboundRtp: pick(outbound.secondVideo.outboundRtp, SENT) },
    },
  };
  // Values that are undefined drop out of the file, as JSON.stringify skips such keys.
  save({ body: JSON.stringify(merge(computed, getSnapshot(store))), type: 'text/json', fileName: 'statistics.json' });
}
