import { createAudioContext } from './audioContext';
import { AudioTrackMixer, getAudioTrackFromDestination } from './audioTrackMixer';
import { audioUtilsLogger } from './logger';

const log = audioUtilsLogger.extend('AudioProcessor');

/** Where a processor plays what others are to hear. */
export type AudioProcessorTarget = {
  audioContext: AudioContext;
  mediaStreamDestination: MediaStreamAudioDestinationNode;
};

/**
 * Makes the one audio track that a call sends. Sources are held by key, so that a microphone can be replaced while its
 * mute stays; a key can be muted before it has a track. Its audio contexts live as long as the page.
 */
export class AudioProcessor {
  readonly audioContext = createAudioContext();
  private readonly mediaStreamDestination = this.audioContext.createMediaStreamDestination();
  private readonly mixer = new AudioTrackMixer();
  private readonly tracks = new Map<string, MediaStreamTrack>();
  private readonly idsMutedTracks = new Set<string>();
  private waitingForUser: AbortController | undefined;

  constructor() {
    this.mixer.addTrack(getAudioTrackFromDestination(this.mediaStreamDestination));
    for (const audioContext of [this.audioContext, this.mixerAudioContext])
      audioContext.addEventListener('statechange', () => this.maybeResumeWenUserInteraction());
    this.maybeResumeWenUserInteraction();
  }

  get mixerAudioContext(): AudioContext {
    return this.mixer.audioContext;
  }

  get isSuspended(): boolean {
    return this.audioContext.state === 'suspended';
  }

  get isSuspendedMixer(): boolean {
    return this.mixerAudioContext.state === 'suspended';
  }

  /** Lets `factory` build something whose sound is mixed into the result. */
  addProcessor(factory: (target: AudioProcessorTarget) => void): void {
    factory({ audioContext: this.audioContext, mediaStreamDestination: this.mediaStreamDestination });
  }

  /** Takes the place of the key's track, which leaves the mix but runs on. */
  addTrack(key: string, track: MediaStreamTrack): void {
    this.removeTrack(key);
    this.mixer.addTrack(track);
    this.tracks.set(key, track);
    if (this.isMutedTrack(key)) this.mixer.muteTrack(track);
    else this.mixer.unmuteTrack(track);
  }

  removeTrack(key: string): void {
    const track = this.getTrack(key);
    if (!track) return;
    this.mixer.removeTrack(track);
    this.tracks.delete(key);
  }

  stopTrack(key: string): void {
    this.getTrack(key)?.stop();
  }

  stopAndRemoveTrack(key: string): void {
    this.stopTrack(key);
    this.removeTrack(key);
  }

  muteTrack(key: string): void {
    this.idsMutedTracks.add(key);
    const track = this.getTrack(key);
    if (track) this.mixer.muteTrack(track);
  }

  unmuteTrack(key: string): void {
    this.idsMutedTracks.delete(key);
    const track = this.getTrack(key);
    if (track) this.mixer.unmuteTrack(track);
  }

  /** `volume` in percent. It belongs to the track: the key's next track starts at 100. */
  setVolume(key: string, volume: number): void {
    const track = this.getTrack(key);
    if (track) this.mixer.setTrackVolume(track, volume);
  }

  isMutedTrack(key: string): boolean {
    return this.idsMutedTracks.has(key);
  }

  isExistTrack(key: string): boolean {
    return this.tracks.has(key);
  }

  getTrack(key: string): MediaStreamTrack | undefined {
    return this.tracks.get(key);
  }

  getResult(): MediaStreamTrack {
    return this.mixer.getMixedTrack();
  }

  /**
   * A page that nobody has touched yet may make no sound: its contexts wait for a click or a key press. The browser
   * doesn't take every key for the user's will, Escape for one, so they wait until they run.
   */
  private maybeResumeWenUserInteraction(): void {
    if (!this.isSuspended && !this.isSuspendedMixer) {
      this.waitingForUser?.abort();
      this.waitingForUser = undefined;
      return;
    }
    if (this.waitingForUser) return;
    this.waitingForUser = new AbortController();
    const resume = () => {
      if (this.isSuspended) resumeContext('processor', this.audioContext);
      if (this.isSuspendedMixer) resumeContext('mixer', this.mixerAudioContext);
    };
    for (const type of ['click', 'keydown'])
      document.body.addEventListener(type, resume, { passive: true, signal: this.waitingForUser.signal });
  }
}

function resumeContext(name: string, audioContext: AudioContext): void {
  audioContext.resume().then(
    () => log('%s audio context is resumed', name),
    (error: unknown) => log('%s audio context is not resumed', name, error),
  );
}
