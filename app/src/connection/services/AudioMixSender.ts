/*
 * Keeps at most one shared audio track in the call's audio mix, under a fixed id, and tells
 * listeners whether it can be heard. A new stream replaces the former track, while mute and volume
 * act on whatever is in the mix. Each change goes to the mix first and is told afterwards, because
 * the state told is read back from the mix. After the release, nearly all calls throw.
 */
import { OfferRequestEmitter, ReactionDisposers, StoreService } from '@pelora/framework';

import type { ConnectionContext } from '../context';

const TRACK_ID = 'share';
const FULL_VOLUME = 100;

/** Mixes the sound of what is shared into the one audio track that the call sends. */
export class AudioMixSender extends StoreService<ConnectionContext> {
  private readonly changes = new OfferRequestEmitter<boolean>();
  private readonly subscriptions = new ReactionDisposers();
  private currentTrack: MediaStreamTrack | undefined;
  private isReleased = false;

  get isAudioTrackActive(): boolean {
    // The release is checked first, because `mix` throws after it; this getter just gives false.
    return !this.isReleased && this.mix.isExistTrack(TRACK_ID) && !this.mix.isMutedTrack(TRACK_ID);
  }

  private get mix() {
    this.assertNotReleased();
    return this.dependencies.coreApi.audioProcessor;
  }

  onChangeAudioTrackActive(listener: (isAudioTrackActive: boolean) => void): () => void {
    this.assertNotReleased();
    return this.subscriptions.addDisposer(this.changes.onOfferRequest(listener));
  }

  maybeSendShareAudioTrack(stream?: MediaStream): void {
    const { mix, currentTrack } = this;
    const tracks = stream?.getAudioTracks() ?? [];
    const [first] = tracks;
    // The same track again changes nothing, so a muted one stays muted. It also ends here when
    // there was no track and none comes.
    if (first === currentTrack) return;
    // The old track is still part of the new stream, only no longer first, so it leaves the mix
    // without being stopped. Going from [a] to [b, a] removes a, keeps it running and adds b.
    // Otherwise the old track is stopped as well.
    if (currentTrack && tracks.includes(currentTrack)) {
      mix.removeTrack(TRACK_ID);
      this.setCurrentTrack(undefined);
    } else {
      this.cancelShareAudioTrack();
    }
    if (!first) return;
    mix.addTrack(TRACK_ID, first);
    this.setCurrentTrack(first);
  }

  cancelShareAudioTrack(): void {
    this.mix.stopAndRemoveTrack(TRACK_ID);
    this.setCurrentTrack(undefined);
  }

  muteShareAudioTrack(): void {
    this.mix.muteTrack(TRACK_ID);
    this.tellChange();
  }

  unmuteShareAudioTrack(): void {
    this.mix.unmuteTrack(TRACK_ID);
    this.tellChange();
  }

  /** From 0 to 1. */
  setVolumeShareAudioTrack(volume: number): void {
    // 0.5 becomes 50; values outside the range are cut, so 1.5 gives 100 and -1 gives 0.
    this.mix.setVolume(TRACK_ID, Math.min(FULL_VOLUME, Math.max(0, volume * FULL_VOLUME)));
  }

  releaseAudioMix(): void {
    if (this.isReleased) return;
    // Has to come before the flag, since the mix can't be reached afterwards. The listeners are
    // still subscribed and hear of the end.
    this.cancelShareAudioTrack();
    this.isReleased = true;
    this.subscriptions.unsubscribe();
  }

  private setCurrentTrack(track: MediaStreamTrack | undefined): void {
    this.currentTrack = track;
    this.tellChange();
  }

  private tellChange(): void {
    this.changes.offerRequest(this.isAudioTrackActive);
  }

  private assertNotReleased(): void {
    if (this.isReleased) throw new Error('Share audio mix is destroyed');
  }
}
