import { createAudioContext, resumeAfterFailure } from './audioContext';
import { AudioTrackMixer, getAudioTrackFromDestination } from './audioTrackMixer';
import { audioUtilsLogger } from './logger';

const log = audioUtilsLogger.extend('AudioProcessor');

/** Where a processor plays what others are to hear. */
export type AudioProcessorTarget = {
  audioContext: AudioContext;
  mediaStreamDestination: MediaStreamAudioDestinationNode;
};

type Graph = AudioProcessorTarget & { mixer: AudioTrackMixer };

/**
 * Makes the one audio track that a call sends. Sources are held by key, so that a microphone can be replaced while its
 * mute stays; a key can be muted before it has a track. Its two audio contexts take long to make, so they are made at
 * first use, and then live as long as the page.
 */
export class AudioProcessor {
  private madeGraph: Graph | undefined;
  private readonly tracks = new Map<string, MediaStreamTrack>();
  private readonly idsMutedTracks = new Set<string>();
  private shouldRun = true;
  private waitingForUser: AbortController | undefined;

  get audioContext(): AudioContext {
    return this.graph.audioContext;
  }

  get mixerAudioContext(): AudioContext {
    return this.mixer.audioContext;
  }

  get isSuspended(): boolean {
    return this.madeGraph?.audioContext.state === 'suspended';
  }

  get isSuspendedMixer(): boolean {
    return this.madeGraph?.mixer.audioContext.state === 'suspended';
  }

  /** Stops mixing, which costs time even in silence, until `resume`. The result stays the same live track. */
  suspend(): void {
    this.shouldRun = false;
    this.commandContexts();
  }

  resume(): void {
    this.shouldRun = true;
    this.commandContexts();
  }

  /** Lets `factory` build something whose sound is mixed into the result. */
  addProcessor(factory: (target: AudioProcessorTarget) => void): void {
    const { audioContext, mediaStreamDestination } = this.graph;
    factory({ audioContext, mediaStreamDestination });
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

  private get mixer(): AudioTrackMixer {
    return this.graph.mixer;
  }

  private get graph(): Graph {
    if (this.madeGraph) return this.madeGraph;
    const audioContext = createAudioContext();
    const mediaStreamDestination = audioContext.createMediaStreamDestination();
    const mixer = new AudioTrackMixer().addTrack(getAudioTrackFromDestination(mediaStreamDestination));
    this.madeGraph = { audioContext, mediaStreamDestination, mixer };
    for (const context of [audioContext, mixer.audioContext]) {
      context.addEventListener('statechange', () => this.handleStateChange(context));
      resumeAfterFailure(context, () => this.shouldRun);
    }
    this.commandContexts();
    return this.madeGraph;
  }

  private commandContexts(): void {
    if (!this.madeGraph) return;
    const command = this.shouldRun ? 'resume' : 'suspend';
    for (const context of [this.audioContext, this.mixerAudioContext]) commandContext(context, command);
    this.maybeResumeWenUserInteraction();
  }

  private handleStateChange(context: AudioContext): void {
    // The browser starts a context of its own accord, after an interruption say.
    if (!this.shouldRun && context.state === 'running') commandContext(context, 'suspend');
    this.maybeResumeWenUserInteraction();
  }

  /**
   * A page that nobody has touched yet may make no sound: its contexts wait for a click or a key press. The browser
   * doesn't take every key for the user's will, Escape for one, so they wait until they run.
   */
  private maybeResumeWenUserInteraction(): void {
    if (!this.shouldRun || (!this.isSuspended && !this.isSuspendedMixer)) {
      this.waitingForUser?.abort();
      this.waitingForUser = undefined;
      return;
    }
    if (this.waitingForUser) return;
    this.waitingForUser = new AbortController();
    const { signal } = this.waitingForUser;
    for (const type of ['click', 'keydown'])
      document.body.addEventListener(type, () => this.commandContexts(), { passive: true, signal });
  }
}

function commandContext(audioContext: AudioContext, command: 'resume' | 'suspend'): void {
  audioContext[command]().then(
    () => log('%s: done', command),
    (error: unknown) => log('%s: failed', command, error),
  );
}
