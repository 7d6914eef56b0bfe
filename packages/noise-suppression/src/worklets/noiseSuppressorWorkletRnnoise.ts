// First of all, since the library asks for it as soon as it is loaded.
import './selfLocation';

import { RnnoiseFrameProcessor } from './rnnoiseFrameProcessor';
import { createRnnoiseLibrary } from './rnnoiseLibrary';
import { workletScope } from './workletScope';

// Made here and not with the processor, so that a build that can't run fails where the script is loaded.
const library = createRnnoiseLibrary();

/**
 * Collects the browser's blocks of 128 samples in a ring, denoises it there in frames of 480 and plays it from there.
 * The ring's length is the least common multiple of both, so neither a block nor a frame ever crosses its end. The
 * sound comes out 512 samples late.
 */
class NoiseSuppressorRnnoiseWorklet extends workletScope.AudioWorkletProcessor {
  private readonly denoiseProcessor = new RnnoiseFrameProcessor(library);
  private readonly denoiseSampleSize = this.denoiseProcessor.getSampleLength();
  private readonly circularBufferLength = 1920;
  private readonly circularBuffer = new Float32Array(this.circularBufferLength);
  /** Where the received samples end, where the denoised ones end, and which of those is played next. */
  private inputBufferLength = 0;
  private denoisedBufferLength = 0;
  private denoisedBufferIndx = 0;

  process([input]: Float32Array[][], [output]: Float32Array[][]): boolean {
    const block = input?.[0];
    if (!block) return true;
    this.circularBuffer.set(block, this.inputBufferLength);
    this.inputBufferLength += block.length;

    while (this.denoisedBufferLength + this.denoiseSampleSize <= this.inputBufferLength) {
      const end = this.denoisedBufferLength + this.denoiseSampleSize;
      this.denoiseProcessor.processAudioFrame(this.circularBuffer.subarray(this.denoisedBufferLength, end), true);
      this.denoisedBufferLength = end;
    }

    // Behind the end of the denoised samples only while the input has begun the next round.
    const end =
      this.denoisedBufferIndx > this.denoisedBufferLength ? this.circularBufferLength : this.denoisedBufferLength;
    if (end - this.denoisedBufferIndx >= block.length) {
      const next = this.denoisedBufferIndx + block.length;
      const denoised = this.circularBuffer.subarray(this.denoisedBufferIndx, next);
      for (const channel of output ?? []) channel.set(denoised);
      this.denoisedBufferIndx = next;
    }

    if (this.denoisedBufferIndx === this.circularBufferLength) this.denoisedBufferIndx = 0;
    if (this.inputBufferLength === this.circularBufferLength) {
      this.inputBufferLength = 0;
      this.denoisedBufferLength = 0;
    }
    return true;
  }
}

workletScope.registerProcessor('NoiseSuppressorRnnoiseWorklet', NoiseSuppressorRnnoiseWorklet);
