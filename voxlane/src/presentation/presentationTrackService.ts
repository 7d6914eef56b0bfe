import {
  addTrackToConnection,
  addTransceiverForTrack,
  type AttachOptions,
  hasRecvOnlyTransceiver,
  replaceSenderTrack,
} from '../media/attachTrack';

/** The senders that a presentation has added to the call. They stay in it, for the next presentation. */
export class PresentationTrackService {
  private readonly senders = new Set<RTCRtpSender>();

  async addOrReplace(connection: RTCPeerConnection, track: MediaStreamTrack, options: AttachOptions): Promise<void> {
    const [sender] = this.findSenders(connection);
    if (sender) await replaceSenderTrack(sender, track, options);
    else await this.add(connection, track, options);
  }

  /** Ends what is presented. */
  stop(connection: RTCPeerConnection): void {
    for (const { track } of this.findSenders(connection)) track?.stop();
  }

  has(sender: RTCRtpSender): boolean {
    return this.senders.has(sender);
  }

  clear(): void {
    this.senders.clear();
  }

  private async add(connection: RTCPeerConnection, track: MediaStreamTrack, options: AttachOptions): Promise<void> {
    const findCarriers = () => connection.getSenders().filter((sender) => sender.track === track);
    const before = new Set(findCarriers());
    try {
      if (hasRecvOnlyTransceiver(connection)) await addTrackToConnection(connection, track, options);
      else await addTransceiverForTrack(connection, track, options);
    } finally {
      // Also after a failure: the track may be attached already, and has to be found to be stopped.
      for (const sender of findCarriers()) if (!before.has(sender)) this.senders.add(sender);
    }
  }

  private findSenders(connection: RTCPeerConnection): RTCRtpSender[] {
    return connection.getSenders().filter((sender) => this.senders.has(sender));
  }
}
