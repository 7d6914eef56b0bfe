/*
 * Leads each added track through a source node and a gain node of its own into one shared
 * destination, whose stream carries the mix. The nodes are kept by track id; volume, mute and
 * removal find them there. A second path takes the destination's stream back into an analyser,
 * which measures the mix after volume and mute have had their effect. The constructor builds all
 * that is shared, so tracks can be added right after it.
 */
import { buildInAudioContext } from './audioContext';
import { audioUtilsLogger } from './logger';

const log = audioUtilsLogger.extend('getAudioTrackFromDestination');

type MixedSource = {
  track: MediaStreamTrack;
  mediaStream: MediaStream;
  sourceNode: MediaStreamAudioSourceNode;
  gainNode: GainNode;
};

export function getAudioTrackFromDestination(destination: MediaStreamAudioDestinationNode): MediaStreamTrack {
  const [track] = destination.stream.getAudioTracks();
  if (!track) throw new Error('the destination has no audio track');
  log('track', track.id);
  return track;
}

/** Mixes audio tracks, each with its own volume and mute, into one track that stays the same whatever comes and goes. */
export class AudioTrackMixer {
  readonly audioContext: AudioContext;
  private readonly destinationNode: MediaStreamAudioDestinationNode;
  private readonly analyser: AnalyserNode;
  private readonly analyserSourceNode: MediaStreamAudioSourceNode;
  /**
   * Used again for each reading. With the analyser's default size it holds 1024 samples, about 21
   * ms at 48000 Hz.
   */
  private readonly timeDomainData: Uint8Array<ArrayBuffer>;
  private readonly caches = new Map<string, MixedSource>();

  constructor() {
    const { audioContext, destinationNode } = buildInAudioContext(createDestination);
    this.audioContext = audioContext;
    this.destinationNode = destinationNode;
    this.analyser = audioContext.createAnalyser();
    this.analyserSourceNode = audioContext.createMediaStreamSource(destinationNode.stream);
    this.analyserSourceNode.connect(this.analyser);
    this.timeDomainData = new Uint8Array(this.analyser.frequencyBinCount);
    audioContext.addEventListener('statechange', () => {
      // The system took the sound away, for a telephone call say, and won't give it back by itself.
      if (audioContext.state !== 'interrupted') return;
      audioContext.resume().catch((error: unknown) => console.error('resume audioContext error', error));
    });
  }

  addTrack(track: MediaStreamTrack): this {
    // Checked before any node is made, so a refused track leaves nothing behind. A second source
    // under the same id would replace the entry of the first, which could then no longer be
    // disconnected.
    if (this.findSource(track)) throw new Error(`audio track (id: ${track.id}) has already been added`);
    const mediaStream = new MediaStream([track]);
    const sourceNode = this.audioContext.createMediaStreamSource(mediaStream);
    const gainNode = this.audioContext.createGain();
    sourceNode.connect(gainNode).connect(this.destinationNode);
    this.caches.set(track.id, { track, mediaStream, sourceNode, gainNode });
    return this;
  }

  /** The track itself runs on. */
  removeTrack(track: MediaStreamTrack): this {
    const source = this.findSource(track);
    if (source) this.disconnect(source);
    return this;
  }

  /** `volume` in percent; above 100 it amplifies. */
  setTrackVolume(track: MediaStreamTrack, volume: number): void {
    const source = this.findSource(track);
    // 50 gives a gain of 0.5, and 150 gives 1.5. Mute doesn't use the gain, so the volume outlasts
    // it.
    if (source) source.gainNode.gain.value = volume / 100;
  }

  /** False when the track is not in the mix, and then nothing changes. */
  muteTrack(track: MediaStreamTrack): boolean {
    return this.setTrackEnabled(track, false);
  }

  unmuteTrack(track: MediaStreamTrack): boolean {
    return this.setTrackEnabled(track, true);
  }

  getTracks(): MediaStreamTrack[] {
    return [...this.caches.values()].map(({ track }) => track);
  }

  getMixedTrack(): MediaStreamTrack {
    return getAudioTrackFromDestination(this.destinationNode);
  }

  getMixedMediaStream(): MediaStream {
    return this.destinationNode.stream;
  }

  /** How loud the mix is at this moment, 0 to 100. */
  getMixedTrackVolume(): number {
    this.analyser.getByteTimeDomainData(this.timeDomainData);
    let peak = 0;
    // 128 is silence in these bytes, and the farthest sample in either direction counts: 192 is 64
    // away and gives 50, 0 gives 100, 255 gives 99.
    for (const value of this.timeDomainData) peak = Math.max(peak, Math.abs(value - 128));
    return Math.floor((peak / 128) * 100);
  }

  async destroy(): Promise<void> {
    // `disconnect` deletes from the map during the loop, which a `Map` allows without skipping the
    // entries that remain.
    for (const source of this.caches.values()) this.disconnect(source);
    await this.audioContext.close();
  }

  private findSource(track: MediaStreamTrack): MixedSource | undefined {
    // Public methods that take a track come through here, so a video track throws even where an
    // unknown audio track is merely ignored.
    if (track.kind !== 'audio') throw new Error('not an audio track');
    return this.caches.get(track.id);
  }

  private setTrackEnabled(track: MediaStreamTrack, isEnabled: boolean): boolean {
    const source = this.findSource(track);
    // The switch is on the track itself, not in the mix: whoever else uses the same track object
    // hears silence too, and removal doesn't turn it back on.
    if (source) source.track.enabled = isEnabled;
    return source !== undefined;
  }

  private disconnect({ track, sourceNode, gainNode }: MixedSource): void {
    gainNode.disconnect(this.destinationNode);
    sourceNode.disconnect(gainNode);
    // Frees the id, so the same track can be added again, with new nodes and a volume of 100.
    this.caches.delete(track.id);
  }
}

function createDestination(audioContext: AudioContext) {
  try {
    return { audioContext, destinationNode: audioContext.createMediaStreamDestination() };
  } catch (cause) {
    // Thrown inside `buildInAudioContext`, which closes the new context before passing the error
    // on.
    throw new Error('the environment doesnot support to mix audio track', { cause });
  }
}
