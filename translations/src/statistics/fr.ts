/*
 * Holds the French labels of the statistics under the ids of the English table, used only as a
 * type.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * "Octets" stands for bytes, and "Débit" for the bit rate; the two are different units.
 */
export const fr = {
  outboundStatistic: 'Sortant',
  inboundStatistic: 'Entrant',
  bytesReceivedStatistic: 'Octets reçus',
  packetsReceivedStatistic: 'Paquets reçus',
  bytesSentStatistic: 'Octets envoyés',
  packetsLostStatistic: 'Paquets perdus',
  packetsSentStatistic: 'Paquets envoyés',
  percentagePacketsLostStatistic: 'Pertes totales',
  percentagePacketsLostRecentStatistic: 'Pertes actuelles',
  bitrateStatistic: 'Débit',
  codecStatistic: 'Codec',
  resolutionStatistic: 'Résolution',
  durationStatistic: 'Durée du partage',
  noDataStatistic: 'Aucune donnée',
  timeFromStart: 'Temps',
  completionTime: 'Heure de fin',
  durationTimeStatistic: 'Durée',
} satisfies Texts<typeof en>;
