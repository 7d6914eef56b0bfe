/*
 * Gives the Russian labels for the call statistics, matched id by id against the English table.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * durationStatistic is the length of a screen share, while durationTimeStatistic is a plain
 * duration. The two loss labels differ as total against current.
 */
export const ru = {
  outboundStatistic: 'Исходящие',
  inboundStatistic: 'Входящие',
  bytesReceivedStatistic: 'Получено байт',
  packetsReceivedStatistic: 'Получено пакетов',
  bytesSentStatistic: 'Отправлено байт',
  packetsLostStatistic: 'Потеряно пакетов',
  packetsSentStatistic: 'Отправлено пакетов',
  percentagePacketsLostStatistic: 'Общие потери',
  percentagePacketsLostRecentStatistic: 'Текущие потери',
  bitrateStatistic: 'Битрейт',
  codecStatistic: 'Кодек',
  resolutionStatistic: 'Разрешение',
  durationStatistic: 'Время демонстрации',
  noDataStatistic: 'Нет данных',
  timeFromStart: 'Время',
  completionTime: 'Время окончания',
  durationTimeStatistic: 'Длительность',
} satisfies Texts<typeof en>;
