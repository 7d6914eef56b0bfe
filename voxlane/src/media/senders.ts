/**
 * Looks up a connection's senders by their current track and reads a sender's codec from its
 * statistics. Each search takes the first match in the connection's order, or gives undefined, and
 * a sender without a track is never found.
 */
type Senders = Pick<RTCPeerConnection, 'getSenders'>;

export function findSenderOfSameKind(
  connection: Senders,
  { kind }: MediaStreamTrack,
  isReserved: (sender: RTCRtpSender) => boolean = () => false,
): RTCRtpSender | undefined {
  return connection.getSenders().find((sender) => sender.track?.kind === kind && !isReserved(sender));
}

export function findSenderOfTrack(connection: Senders, track: MediaStreamTrack): RTCRtpSender | undefined {
  return connection.getSenders().find((sender) => sender.track === track);
}

export function findVideoSender(connection: Senders): RTCRtpSender | undefined {
  return connection.getSenders().find(({ track }) => track?.kind === 'video');
}

/** MIME type of the codec in use, or empty text while there is none. */
export async function readSenderCodec(sender: RTCRtpSender): Promise<string> {
  const reports: RTCStatsReport = await sender.getStats();
  for (const report of reports.values() as Iterable<RTCStats & { mimeType?: string }>) {
    // The first codec report decides, and one without a MIME type also gives empty text.
    if (report.type === 'codec') return report.mimeType ?? '';
  }
  return '';
}
