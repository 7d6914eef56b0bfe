/*
 * Decides which fields of a record become rows, in which order and as what text. The main fields
 * of the block's kind come first, and the expanded view adds whatever else the record stores.
 */
import { getSnapshot, isStateTreeNode } from 'mobx-state-tree';

const RECEIVED = [
  'durationTime',
  'packetsReceived',
  'packetsLost',
  'percentagePacketsLost',
  'percentagePacketsLostRecent',
  'bytesReceived',
  'bitrate',
];

/** What each kind of block shows first, and in the compact view alone. */
const MAIN_FIELDS = {
  outboundAudio: ['durationTime', 'packetsSent', 'bitrate', 'bytesSent'],
  outboundVideo: ['durationTime', 'packetsSent', 'bytesSent', 'bitrate', 'resolution'],
  inboundAudio: RECEIVED,
  inboundVideo: [...RECEIVED, 'resolution'],
  remoteInbound: ['durationTime', 'packetsLost'],
  remoteOutbound: ['durationTime', 'bytesSent', 'packetsSent'],
  transport: ['durationTime', 'packetsReceived', 'packetsSent', 'bytesReceived', 'bytesSent'],
  description: ['durationTime'],
  synchronization: [],
} satisfies Record<string, string[]>;

export type BlockKind = keyof typeof MAIN_FIELDS;

/** It points at a record, and is no figure. */
const isReference = (name: string) => name === 'currentInboundRtp';

/**
 * A snapshot leaves out views and volatile state, so figures such as bitrate and durationTime get
 * a row just through MAIN_FIELDS. Synchronization items are plain objects and are listed by their
 * own keys.
 */
function listStoredFields(record: object): string[] {
  const stored: object = isStateTreeNode(record) ? getSnapshot(record) : record;
  return Object.keys(stored).filter((name) => !isReference(name));
}

/** What is absent, or is a structure, has no row. */
export function listRows(record: object, kind: BlockKind, isExpanded: boolean): { name: string; value: string }[] {
  // The set keeps the order of insertion and drops repeats, so a stored packetsLost stays in its
  // place among the main fields.
  const names = new Set([...MAIN_FIELDS[kind], ...(isExpanded ? listStoredFields(record) : [])]);
  return [...names].flatMap((name) => {
    // Read from the record and not from the snapshot, since computed figures exist only there.
    const value: unknown = Reflect.get(record, name);
    const isPlain = typeof value === 'string' || typeof value === 'number' || typeof value === 'boolean';
    return isPlain ? [{ name, value: String(value) }] : [];
  });
}
