/*
 * Gives the Vietnamese labels for the call statistics, under the ids of the English table.
 */
import type { Texts } from '../catalogue';
import type { en } from './en';

/**
 * The two loss rates must stay distinguishable: "chung" marks the overall one, "hiện tại" the
 * current one. durationStatistic speaks of sharing time, durationTimeStatistic of duration alone.
 */
export const viVN = {
  outboundStatistic: 'Gửi đi',
  inboundStatistic: 'Nhận về',
  bytesReceivedStatistic: 'Số byte đã nhận',
  packetsReceivedStatistic: 'Số gói đã nhận',
  bytesSentStatistic: 'Số byte đã gửi',
  packetsLostStatistic: 'Số gói bị mất',
  packetsSentStatistic: 'Số gói đã gửi',
  percentagePacketsLostStatistic: 'Tỷ lệ mất gói chung',
  percentagePacketsLostRecentStatistic: 'Tỷ lệ mất gói hiện tại',
  bitrateStatistic: 'Tốc độ bit',
  codecStatistic: 'Codec',
  resolutionStatistic: 'Độ phân giải',
  durationStatistic: 'Thời gian chia sẻ',
  noDataStatistic: 'Không có dữ liệu',
  timeFromStart: 'Thời gian',
  completionTime: 'Thời gian kết thúc',
  durationTimeStatistic: 'Thời lượng',
} satisfies Texts<typeof en>;
