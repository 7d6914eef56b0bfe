import { createCancelError } from '@pelora/async';
import { resumeAfterFailure } from '@pelora/audio-utils';

import { noiseSuppressionLogger } from './logger';

export type WorkletUrl = string | (() => Promise<string>);

export type NoiseSuppressorOptions = {
  /** The name under which the worklet script registers its processor. */
  processorName: string;
  audioContextOptions?: AudioContextOptions;
  onAudioContextCreated?: (audioContext: AudioContext) => void;
  onProcessorMessage?: (message: unknown) => void;
};

/**
 * Runs one microphone track at a time through an audio worklet, in an audio context of its own. Stop it before the next
 * start.
 */
export class NoiseSuppressorEffect {
  private audioContext: AudioContext | undefined;
  private audioSource: MediaStreamAudioSourceNode | undefined;
  private audioDestination: MediaStreamAudioDestinationNode | undefined;
  private noiseSuppressorNode: AudioWorkletNode | undefined;

  constructor(
    private readonly workletUrl: WorkletUrl,
    private readonly options: NoiseSuppressorOptions,
  ) {}

  static shouldLogProcessorMessage(this: void, message: unknown): boolean {
    if (typeof message !== 'object' || message === null || !('type' in message)) return false;
    return message.type === 'warning' || message.type === 'error';
  }

  /** Gives the track without its noise. The given one is switched on: whoever mutes does so behind the effect. */
  async startEffect(track: MediaStreamTrack): Promise<MediaStreamTrack> {
    const { processorName, audioContextOptions, onAudioContextCreated } = this.options;
    const audioContext = new AudioContext(audioContextOptions);
    resumeAfterFailure(audioContext);
    const audioSource = audioContext.createMediaStreamSource(new MediaStream([track]));
    const audioDestination = audioContext.createMediaStreamDestination();
    Object.assign(this, { audioContext, audioSource, audioDestination });
    onAudioContextCreated?.(audioContext);
    track.enabled = true;
    const checkCancellation = () => {
      if (this.audioContext !== audioContext) throw createCancelError('NoiseSuppressorEffect');
    };

    try {
      const url = typeof this.workletUrl === 'string' ? this.workletUrl : await this.workletUrl();
      await audioContext.audioWorklet.addModule(url);
      checkCancellation();

      const node = new AudioWorkletNode(audioContext, processorName);
      this.noiseSuppressorNode = node;
      node.port.addEventListener('message', ({ data }: MessageEvent<unknown>) => this.handleProcessorMessage(data));
      node.port.start();
      // A processor that has thrown is silent for ever, and nobody would hear the user any more. Chromium tells only
      // the property of it, no listener.
      node.onprocessorerror = () => {
        noiseSuppressionLogger('Noise suppressor worklet failed, the sound passes it by', { processorName });
        if (this.noiseSuppressorNode !== node) return;
        audioSource.disconnect();
        audioSource.connect(audioDestination);
      };
      audioSource.connect(node).connect(audioDestination);

      const [processed] = audioDestination.stream.getAudioTracks();
      if (!processed) throw new Error('The audio context gave no track');
      return processed;
    } catch (error) {
      checkCancellation(); // a script can't load into a context that was closed meanwhile
      noiseSuppressionLogger('Error while starting noise suppression effect', { processorName, error });
      await this.stopEffect();
      throw error;
    }
  }

  /** Harmless when nothing runs. A start that is under way fails with the cancel error. */
  async stopEffect(): Promise<void> {
    const { audioContext, audioSource, audioDestination, noiseSuppressorNode } = this;
    this.audioContext = undefined;
    this.audioSource = undefined;
    this.audioDestination = undefined;
    this.noiseSuppressorNode = undefined;

    // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a port has none
    noiseSuppressorNode?.port.postMessage({ type: 'destroy' });
    noiseSuppressorNode?.port.close();
    for (const track of audioDestination?.stream.getTracks() ?? []) track.stop();
    audioDestination?.disconnect();
    noiseSuppressorNode?.disconnect();
    audioSource?.disconnect();
    await audioContext?.close();
  }

  private handleProcessorMessage(message: unknown) {
    const { processorName, onProcessorMessage } = this.options;
    if (NoiseSuppressorEffect.shouldLogProcessorMessage(message))
      noiseSuppressionLogger('Noise suppressor worklet reported an issue', { processorName, message });
    onProcessorMessage?.(message);
  }
}
