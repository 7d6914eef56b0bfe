import { isValidObject } from '@pelora/utils';

import { FLAG_FIELDS, REPORT_FIELDS, TEXT_FIELDS } from './reportFields';

export type ReportKind = keyof typeof REPORT_FIELDS;
type FieldName = 'id' | 'type' | 'timestamp' | (typeof REPORT_FIELDS)[ReportKind][number];
type ValueOf<Name> = Name extends (typeof TEXT_FIELDS)[number]
  ? string
  : Name extends (typeof FLAG_FIELDS)[number]
    ? boolean
    : Name extends 'qualityLimitationDurations'
      ? Record<string, number | undefined>
      : number;

/** A report has those of these fields that its kind lists. */
export type Report = { [Name in FieldName]?: ValueOf<Name> };

const FLAGS = new Set<string>(FLAG_FIELDS);
const TEXTS = new Set<string>(TEXT_FIELDS);
const LIMITATIONS = ['bandwidth', 'cpu', 'none', 'other'];

/** What counts from 0 while no report has told it, besides `timestamp`. */
const COUNTERS: Partial<Record<ReportKind, Report>> = {
  audioInboundRtp: { packetsLost: 0, packetsReceived: 0 },
  videoInboundRtp: { packetsLost: 0, packetsReceived: 0 },
  videoOutboundRtp: { retransmittedPacketsSent: 0 },
};

export const readNumber = (value: unknown) => (typeof value === 'number' ? value : undefined);

function readField(name: string, value: unknown): unknown {
  if (TEXTS.has(name)) return typeof value === 'string' ? value : undefined;
  if (FLAGS.has(name)) return typeof value === 'boolean' ? value : undefined;
  if (name !== 'qualityLimitationDurations') return readNumber(value);
  if (!isValidObject(value)) return undefined;
  return Object.fromEntries(LIMITATIONS.map((reason) => [reason, readNumber(value[reason])]));
}

/**
 * Every field of that kind, unset where the browser gave none or one of another type. It never throws: the connector
 * would stop measuring.
 */
export function readReport(kind: ReportKind, report?: unknown): Report {
  const given: Record<string, unknown> = isValidObject(report) ? report : {};
  const defaults: Report = { timestamp: 0, ...COUNTERS[kind] };
  const names = ['id', 'type', 'timestamp', ...REPORT_FIELDS[kind]] as const;
  return Object.fromEntries(names.map((name) => [name, readField(name, given[name]) ?? defaults[name]]));
}
