/*
 * Holds the German labels of the call statistics under the ids of the English table, used only as
 * a type.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * Similar ids differ in meaning: `durationStatistic` is the time of sharing,
 * `durationTimeStatistic` a plain duration.
 */
export const de = {
  outboundStatistic: 'Ausgehend',
  inboundStatistic: 'Eingehend',
  bytesReceivedStatistic: 'Empfangene Bytes',
  packetsReceivedStatistic: 'Empfangene Pakete',
  bytesSentStatistic: 'Gesendete Bytes',
  packetsLostStatistic: 'Verlorene Pakete',
  packetsSentStatistic: 'Gesendete Pakete',
  percentagePacketsLostStatistic: 'Gesamtverlust',
  percentagePacketsLostRecentStatistic: 'Aktueller Verlust',
  bitrateStatistic: 'Bitrate',
  codecStatistic: 'Codec',
  resolutionStatistic: 'Auflösung',
  durationStatistic: 'Freigabedauer',
  noDataStatistic: 'Keine Daten',
  timeFromStart: 'Zeit',
  completionTime: 'Endzeit',
  durationTimeStatistic: 'Dauer',
} satisfies Texts<typeof en>;
