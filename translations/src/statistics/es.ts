/*
 * Holds the Spanish labels of the statistics under the ids of the English table, used only as a
 * type.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * The two loss percentages are told apart by "total" and "actual", which means current, not real.
 */
export const es = {
  outboundStatistic: 'Saliente',
  inboundStatistic: 'Entrante',
  bytesReceivedStatistic: 'Bytes recibidos',
  packetsReceivedStatistic: 'Paquetes recibidos',
  bytesSentStatistic: 'Bytes enviados',
  packetsLostStatistic: 'Paquetes perdidos',
  packetsSentStatistic: 'Paquetes enviados',
  percentagePacketsLostStatistic: 'Pérdida total',
  percentagePacketsLostRecentStatistic: 'Pérdida actual',
  bitrateStatistic: 'Tasa de bits',
  codecStatistic: 'Códec',
  resolutionStatistic: 'Resolución',
  durationStatistic: 'Tiempo compartiendo',
  noDataStatistic: 'Sin datos',
  timeFromStart: 'Tiempo',
  completionTime: 'Hora de fin',
  durationTimeStatistic: 'Duración',
} satisfies Texts<typeof en>;
