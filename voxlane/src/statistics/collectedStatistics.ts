/** A report as the peer connection gives it, whole. Readers take its members by their standard names. */
export type StatisticsReport<Members = unknown> = RTCStats & Record<string, unknown> & Members;

/** Of the camera or the microphone, before encoding. */
type MediaSourceReport = StatisticsReport<{ trackIdentifier?: string; frames?: number }>;

export type TransportReports = {
  candidatePair?: StatisticsReport<RTCIceCandidatePairStats>;
  certificate?: StatisticsReport;
  localCandidate?: StatisticsReport;
  remoteCandidate?: StatisticsReport;
  transport?: StatisticsReport<RTCTransportStats>;
};

export type OutboundReports = {
  outboundRtp?: StatisticsReport<RTCOutboundRtpStreamStats>;
  codec?: StatisticsReport;
  mediaSource?: MediaSourceReport;
  remoteInboundRtp?: StatisticsReport;
};

/** Both members are absent when nothing of that kind is received. */
export type SynchronizationSources = { trackIdentifier?: string; item?: RTCRtpSynchronizationSource };

export type InboundReports = {
  inboundRtp?: StatisticsReport<RTCInboundRtpStreamStats>;
  codec?: StatisticsReport;
  synchronizationSources: SynchronizationSources;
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
