/*
 * Sorts the raw reports of each track into the named groups that the rest of the statistics code
 * reads. `parseCollectedStatistics` sends each sender's report through `parseOutbound` and each
 * receiver's through `parseInbound`, and takes the transport of either direction from one report.
 * All of them go through `indexReports`, which turns a report into a lookup by type. Missing
 * reports yield groups with undefined members, so the result has the same shape at any stage of a
 * call.
 */
import type {
  CollectedStatistics,
  InboundReports,
  OutboundReports,
  StatisticsReport,
  SynchronizationSources,
  TransportReports,
} from './collectedStatistics';
import type { PeerConnectionStats } from './collectPeerConnectionStats';

/** Names of the standard, as the reports carry them. */
const StatsReportType = {
  INBOUND_RTP: 'inbound-rtp',
  REMOTE_OUTBOUND_RTP: 'remote-outbound-rtp',
  MEDIA_SOURCE: 'media-source',
  OUTBOUND_RTP: 'outbound-rtp',
  REMOTE_INBOUND_RTP: 'remote-inbound-rtp',
  CODEC: 'codec',
  CANDIDATE_PAIR: 'candidate-pair',
  CERTIFICATE: 'certificate',
  TRANSPORT: 'transport',
  LOCAL_CANDIDATE: 'local-candidate',
  REMOTE_CANDIDATE: 'remote-candidate',
} as const;

/**
 * The named keys give their reports exact types; the index signature covers the rest, such as the
 * codec, as plain reports. These types are asserted by the lookup key and not checked at run time.
 */
type Reports = {
  [StatsReportType.INBOUND_RTP]?: InboundReports['inboundRtp'];
  [StatsReportType.OUTBOUND_RTP]?: OutboundReports['outboundRtp'];
  [StatsReportType.MEDIA_SOURCE]?: OutboundReports['mediaSource'];
  [StatsReportType.CANDIDATE_PAIR]?: TransportReports['candidatePair'];
  [StatsReportType.TRANSPORT]?: TransportReports['transport'];
} & { [type: string]: StatisticsReport | undefined };

/** By type, of which the last report counts. */
function indexReports(stats: RTCStatsReport | undefined): Reports {
  // A track without statistics becomes an empty list, so the lookups on the result give undefined
  // and the parsers need no check of their own.
  const reports = Array.from<StatisticsReport>(stats?.values() ?? []);
  return Object.fromEntries(reports.map((report) => [report.type, report]));
}

/**
 * `additional` comes from the first report present, in the order audio, first video, second video:
 * without an audio sender, the first video's report is used. The choice goes by whether a report
 * exists, not by what is in it, so a present audio report without a transport isn't filled up from
 * a video one. The inbound audio is indexed twice, since `remoteOutboundRtp` is kept for audio
 * alone and `parseInbound` leaves it out.
 */
export function parseCollectedStatistics(stats: PeerConnectionStats): CollectedStatistics {
  const { audioSenderStats, videoSenderFirstStats, videoSenderSecondStats } = stats;
  const { audioReceiverStats, videoReceiverFirstStats, videoReceiverSecondStats, synchronizationSources } = stats;
  return {
    outbound: {
      audio: parseOutbound(audioSenderStats),
      video: parseOutbound(videoSenderFirstStats),
      secondVideo: parseOutbound(videoSenderSecondStats),
      additional: parseTransport(audioSenderStats ?? videoSenderFirstStats ?? videoSenderSecondStats),
    },
    inbound: {
      audio: {
        ...parseInbound(audioReceiverStats, synchronizationSources.audio),
        remoteOutboundRtp: indexReports(audioReceiverStats)[StatsReportType.REMOTE_OUTBOUND_RTP],
      },
      video: parseInbound(videoReceiverFirstStats, synchronizationSources.video),
      secondVideo: parseInbound(videoReceiverSecondStats, synchronizationSources.secondVideo),
      additional: parseTransport(audioReceiverStats ?? videoReceiverFirstStats ?? videoReceiverSecondStats),
    },
  };
}

/**
 * Used for audio and video alike, so members that exist for one kind of track are simply undefined
 * for the other.
 */
function parseOutbound(stats: RTCStatsReport | undefined): OutboundReports {
  const reports = indexReports(stats);
  return {
    outboundRtp: reports[StatsReportType.OUTBOUND_RTP],
    codec: reports[StatsReportType.CODEC],
    mediaSource: reports[StatsReportType.MEDIA_SOURCE],
    remoteInboundRtp: reports[StatsReportType.REMOTE_INBOUND_RTP],
  };
}

/**
 * The synchronization sources are passed through unchanged, because they were read from the
 * receiver itself and aren't part of its statistics report.
 */
function parseInbound(
  stats: RTCStatsReport | undefined,
  synchronizationSources: SynchronizationSources,
): InboundReports {
  const reports = indexReports(stats);
  return {
    inboundRtp: reports[StatsReportType.INBOUND_RTP],
    codec: reports[StatsReportType.CODEC],
    synchronizationSources,
  };
}

/**
 * Takes a report of any track, sender or receiver, since the transport entries are looked up by
 * type alone.
 */
function parseTransport(stats: RTCStatsReport | undefined): TransportReports {
  const reports = indexReports(stats);
  return {
    candidatePair: reports[StatsReportType.CANDIDATE_PAIR],
    certificate: reports[StatsReportType.CERTIFICATE],
    localCandidate: reports[StatsReportType.LOCAL_CANDIDATE],
    remoteCandidate: reports[StatsReportType.REMOTE_CANDIDATE],
    transport: reports[StatsReportType.TRANSPORT],
  };
}
