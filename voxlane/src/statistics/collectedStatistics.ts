/** A report as the peer connection gives it, whole. Readers take its members by their standard names. */
export type StatisticsReport = RTCStats & Record<string, unknown>;

type TransportReports = {
  candidatePair?: StatisticsReport;
  certificate?: StatisticsReport;
  localCandidate?: StatisticsReport;
  remoteCandidate?: StatisticsReport;
  transport?: StatisticsReport;
};

type OutboundReports = {
  outboundRtp?: StatisticsReport;
  codec?: StatisticsReport;
  mediaSource?: StatisticsReport;
  remoteInboundRtp?: StatisticsReport;
};

type InboundReports = {
  inboundRtp?: StatisticsReport;
  codec?: StatisticsReport;
  synchronizationSources: { trackIdentifier?: string; item?: RTCRtpSynchronizationSource };
};

/** One reading of the call's statistics. "Second" is the presentation. */
export type CollectedStatistics = {
  outbound: {
    audio: OutboundReports;
    video: OutboundReports;
    secondVideo: OutboundReports;
    additional: TransportReports;
  };
  inbound: {
    audio: InboundReports & { remoteOutboundRtp?: StatisticsReport };
    video: InboundReports;
    secondVideo: InboundReports;
    additional: TransportReports;
  };
};
