/*
 * Gives the Chinese labels for the call statistics, under the ids of the English table.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * 总 marks the total loss rate and 当前 the current one. 共享时长 is the time spent sharing, 时长 any
 * duration.
 */
export const zh = {
  outboundStatistic: '发送',
  inboundStatistic: '接收',
  bytesReceivedStatistic: '已接收字节',
  packetsReceivedStatistic: '已接收数据包',
  bytesSentStatistic: '已发送字节',
  packetsLostStatistic: '丢失数据包',
  packetsSentStatistic: '已发送数据包',
  percentagePacketsLostStatistic: '总丢包率',
  percentagePacketsLostRecentStatistic: '当前丢包率',
  bitrateStatistic: '比特率',
  codecStatistic: '编解码器',
  resolutionStatistic: '分辨率',
  durationStatistic: '共享时长',
  noDataStatistic: '没有数据',
  timeFromStart: '时间',
  completionTime: '结束时间',
  durationTimeStatistic: '时长',
} satisfies Texts<typeof en>;
