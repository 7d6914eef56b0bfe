/*
 * Lowers the bitrate limit of a connection's senders and later gives back the encodings they had,
 * kept in a map under the sender itself. Both directions pass through changeSenders, which chains
 * each change to the one before, so a restoring finds what an earlier lowering noted. A restoring
 * that succeeds drops its entry.
 */
import { type SetParametersResult, setParametersToSender } from './senderParameters';
import { readSenderCodec } from './senders';
import { DEFAULT_AUDIO_BITRATE, degradedBitrate, maxVideoBitrate } from './videoBitrate';

export type SenderKind = 'audio' | 'video' | 'all';

/** Holds senders low while this client only watches, and gives them back what they had. */
export class BitrateStateManager {
  private readonly previousBitrates = new Map<RTCRtpSender, RTCRtpEncodingParameters[]>();
  /** A lowering that overtook a restoring would note the low values as the former ones. */
  private lastChange: Promise<unknown> = Promise.resolve();

  setMinBitrateForSenders(connection: RTCPeerConnection | undefined, kind: SenderKind = 'all'): Promise<void> {
    return this.changeSenders(connection, kind, (sender, track) => {
      const { encodings } = sender.getParameters();
      // Noted before the lowering, since afterwards the sender would report the low values.
      this.previousBitrates.set(sender, structuredClone(encodings));
      // Gives 6000 for audio and 60000 for video.
      const maxBitrate = degradedBitrate(track.kind);
      return setParametersToSender(sender, { encodings: encodings.map(() => ({ maxBitrate })) });
    });
  }

  restoreBitrateForSenders(connection: RTCPeerConnection | undefined, kind: SenderKind = 'all'): Promise<void> {
    return this.changeSenders(connection, kind, async (sender, track) => {
      const saved = this.previousBitrates.get(sender);
      if (!saved) return;
      // Fills in for encodings noted without a limit: 520000 for audio, 4000000 for video, or
      // 2400000 when the codec is AV1.
      const fallback = track.kind === 'audio' ? DEFAULT_AUDIO_BITRATE : maxVideoBitrate(await readSenderCodec(sender));
      const encodings = saved.map((encoding) => ({ ...encoding, maxBitrate: encoding.maxBitrate ?? fallback }));
      await setParametersToSender(sender, { encodings }, { isResetAllowed: true });
      // Reached only once the parameters were accepted, so a refused restoring keeps its entry and
      // can be repeated.
      this.clearSavedBitrate(sender);
    });
  }

  getSavedBitrate(sender: RTCRtpSender): RTCRtpEncodingParameters[] | undefined {
    return this.previousBitrates.get(sender);
  }

  hasSavedBitrate(sender: RTCRtpSender): boolean {
    return this.previousBitrates.has(sender);
  }

  clearSavedBitrate(sender: RTCRtpSender): void {
    this.previousBitrates.delete(sender);
  }

  clearAll(): void {
    this.previousBitrates.clear();
    // A change that the end of the call has caught never ends, and must not hold up those of the next call.
    this.lastChange = Promise.resolve();
  }

  getSavedCount(): number {
    return this.previousBitrates.size;
  }

  private async changeSenders(
    connection: RTCPeerConnection | undefined,
    kind: SenderKind,
    change: (sender: RTCRtpSender, track: MediaStreamTrack) => Promise<SetParametersResult | void>,
  ): Promise<void> {
    if (!connection) return;
    // The senders are listed when the turn comes, not at the call, so the list reflects what
    // earlier changes waited through.
    const changes = this.lastChange.then(async () => {
      const meant = connection.getSenders().flatMap((sender) => {
        const { track } = sender;
        return track && (kind === 'all' || track.kind === kind) ? [change(sender, track)] : [];
      });
      await Promise.all(meant);
    });
    // The chain swallows a failure so that the next change still runs, while the caller gets it
    // from the await below.
    this.lastChange = changes.catch(() => {});
    await changes;
  }
}
