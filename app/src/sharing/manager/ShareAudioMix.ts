/*
 * Keeps at most one shared track in the audio processor, under a fixed name, and tells listeners
 * whether it is active. Changes go to the processor first, and the listeners then get the state
 * read back from it. The current track is remembered, to tell a repeated offer from a new one.
 * After `destroy`, changes and new subscriptions throw, while the active state reads as false.
 */
import type { AudioProcessor } from '@pelora/audio-utils';

import type { SharedSound } from '../contracts';

const SHARE_AUDIO_TRACK_NAME = 'share';

/** The place of the shared sound in the one audio track that calls send. */
export class ShareAudioMix implements SharedSound {
  private readonly listeners = new Set<{ callback(isActive: boolean): void }>();
  private track: MediaStreamTrack | undefined;
  private isDestroyed = false;

  constructor(private readonly processor: AudioProcessor) {}

  get isAudioTrackActive(): boolean {
    const { processor, isDestroyed } = this;
    if (isDestroyed) return false;
    return processor.isExistTrack(SHARE_AUDIO_TRACK_NAME) && !processor.isMutedTrack(SHARE_AUDIO_TRACK_NAME);
  }

  /** A track that comes with a volume enters muted, so that it is never heard louder than that. */
  maybeSendShareAudioTrack(stream: MediaStream | undefined, initialVolume?: number): void {
    this.assertAlive();
    const offered = stream?.getAudioTracks() ?? [];
    const [track] = offered;
    // The same track again changes nothing, and a volume that comes with it is ignored.
    if (track && track === this.track) return;
    // The old track belongs to the new stream too, so it is taken out without being stopped. With
    // track A in the mix and B, A offered, A leaves still live and B enters.
    if (this.track && offered.includes(this.track)) {
      this.track = undefined;
      this.change('removeTrack');
    } else {
      this.cancelShareAudioTrack();
    }
    if (!track) return;
    if (initialVolume !== undefined) {
      track.enabled = false;
      this.processor.muteTrack(SHARE_AUDIO_TRACK_NAME);
    }
    this.processor.addTrack(SHARE_AUDIO_TRACK_NAME, track);
    if (initialVolume !== undefined) this.setVolumeShareAudioTrack(initialVolume);
    // Remembered only once it was added: if adding throws, the same track can be offered again.
    this.track = track;
    this.emitActiveChanged();
  }

  cancelShareAudioTrack(): void {
    this.track = undefined;
    this.change('stopAndRemoveTrack');
  }

  muteShareAudioTrack(): void {
    this.change('muteTrack');
  }

  unmuteShareAudioTrack(): void {
    this.change('unmuteTrack');
  }

  setVolumeShareAudioTrack(volume: number): void {
    this.assertAlive();
    // The processor gets a percentage, held within range: 0.5 becomes 50, 1.7 becomes 100 and -1
    // becomes 0.
    this.processor.setVolume(SHARE_AUDIO_TRACK_NAME, 100 * Math.min(1, Math.max(0, volume)));
  }

  onChangeAudioTrackActive(callback: (isActive: boolean) => void): () => void {
    this.assertAlive();
    // A wrapper of its own for each subscription, so that a function subscribed twice is called
    // twice and each end removes just one.
    const listener = { callback };
    this.listeners.add(listener);
    return () => void this.listeners.delete(listener);
  }

  destroy(): void {
    if (this.isDestroyed) return;
    // Comes before the flag, since it would throw once that is set, and before the listeners go,
    // so that they hear of the end.
    this.cancelShareAudioTrack();
    this.isDestroyed = true;
    this.listeners.clear();
  }

  private change(operation: 'removeTrack' | 'stopAndRemoveTrack' | 'muteTrack' | 'unmuteTrack'): void {
    this.assertAlive();
    this.processor[operation](SHARE_AUDIO_TRACK_NAME);
    this.emitActiveChanged();
  }

  private emitActiveChanged(): void {
    for (const { callback } of this.listeners) callback(this.isAudioTrackActive);
  }

  private assertAlive(): void {
    if (this.isDestroyed) throw new Error('Share audio mix is destroyed');
  }
}
