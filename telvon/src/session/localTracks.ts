import type { MediaKinds } from '../callSession';
import type { PeerLink } from './peerLink';
import type { MediaKind } from './sessionDescription';

/**
 * Switches what this side sends off and on. Only tracks that were switched off here are switched on again: the page
 * shares them with the call, and mutes them for reasons of its own.
 */
export class LocalTracks {
  readonly muted: MediaKinds = { audio: false, video: false };
  readonly #silenced = new Set<MediaStreamTrack>();

  constructor(private readonly peer: PeerLink) {}

  /** Gives the kinds that are different now; nothing when there are none. */
  changeMute({ audio = false, video = false }: Partial<MediaKinds>, isMuted: boolean): MediaKinds | undefined {
    const changed = { audio: audio && this.muted.audio !== isMuted, video: video && this.muted.video !== isMuted };
    if (changed.audio) this.muted.audio = isMuted;
    if (changed.video) this.muted.video = isMuted;
    return changed.audio || changed.video ? changed : undefined;
  }

  /** Lets the tracks flow that neither a mute nor a hold stops. */
  update(isHeld: boolean): void {
    this.toggleMuteAudio(isHeld || this.muted.audio);
    this.toggleMuteVideo(isHeld || this.muted.video);
  }

  toggleMuteAudio(isMuted: boolean): void {
    this.#toggle('audio', isMuted);
  }

  toggleMuteVideo(isMuted: boolean): void {
    this.#toggle('video', isMuted);
  }

  #toggle(kind: MediaKind, isMuted: boolean): void {
    if (!isMuted) {
      this.#restore(({ kind: own }) => own === kind);
      return;
    }
    for (const { track } of this.peer.connection?.getSenders() ?? []) {
      if (track?.kind !== kind || !track.enabled) continue;
      track.enabled = false;
      this.#silenced.add(track);
    }
  }

  /** The tracks outlive the call. */
  close(): void {
    this.#restore(() => true);
  }

  #restore(isMeant: (track: MediaStreamTrack) => boolean): void {
    for (const track of [...this.#silenced].filter(isMeant)) {
      track.enabled = true;
      this.#silenced.delete(track);
    }
  }
}
