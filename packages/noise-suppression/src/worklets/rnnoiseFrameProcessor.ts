import type { RnnoiseLibrary } from './rnnoiseLibrary';

const SAMPLE_LENGTH = 480;
/** RNNoise takes samples of the size that 16-bit sound has. */
const SAMPLE_SCALE = 32768;

/** One voice's way through RNNoise, which learns from each frame for the next. */
export class RnnoiseFrameProcessor {
  private readonly frameBuffer: number;
  private readonly context: number;
  private destroyed = false;

  constructor(private readonly library: RnnoiseLibrary) {
    this.frameBuffer = library._malloc(SAMPLE_LENGTH * Float32Array.BYTES_PER_ELEMENT);
    if (!this.frameBuffer) throw new Error('Failed to create wasm input memory buffer!');
    try {
      this.context = library._rnnoise_create();
      if (!this.context) throw new Error('Failed to create the RNNoise state');
    } catch (error) {
      library._free(this.frameBuffer);
      throw error;
    }
  }

  getSampleLength(): number {
    return SAMPLE_LENGTH;
  }

  /** Gives the probability that the frame holds a voice. Only `shouldWriteBack` changes the frame. */
  processAudioFrame(frame: Float32Array, shouldWriteBack = false): number {
    const { library, frameBuffer, context } = this;
    const start = frameBuffer / Float32Array.BYTES_PER_ELEMENT;
    for (let index = 0; index < SAMPLE_LENGTH; index += 1)
      library.HEAPF32[start + index] = (frame[index] ?? 0) * SAMPLE_SCALE;
    const voiceProbability = library._rnnoise_process_frame(context, frameBuffer, frameBuffer);
    if (shouldWriteBack) {
      for (let index = 0; index < SAMPLE_LENGTH; index += 1)
        frame[index] = (library.HEAPF32[start + index] ?? 0) / SAMPLE_SCALE;
    }
    return voiceProbability;
  }

  destroy(): void {
    if (this.destroyed) return;
    this.destroyed = true;
    this.library._free(this.frameBuffer);
    this.library._rnnoise_destroy(this.context);
  }
}
