/*
 * Connects the denoiser to the audio thread: blocks go through `process`, reports leave by the
 * port, and a `destroy` message coming in by the port releases the engine.
 */
import { DtlnDenoiser } from './dtlnDenoiser';
import { dtlnEngine } from './dtlnEngine';
import { workletScope } from './workletScope';

class NoiseSuppressorDtlnWorklet extends workletScope.AudioWorkletProcessor {
  private readonly denoiser = new DtlnDenoiser({
    engineModule: dtlnEngine,
    sampleRate: workletScope.sampleRate,
    // oxlint-disable-next-line unicorn/require-post-message-target-origin -- a port has none
    post: (message) => this.port.postMessage(message),
  });

  constructor() {
    super();
    this.port.addEventListener('message', ({ data }: MessageEvent<{ type?: unknown } | null>) => {
      if (data?.type === 'destroy') this.denoiser.destroy();
    });
    this.port.start();
  }

  process([input]: Float32Array[][], [output]: Float32Array[][]): boolean {
    // Only the first channel is denoised; the denoiser copies it to the other output channels.
    this.denoiser.process(input?.[0], output ?? []);
    return true;
  }
}

workletScope.registerProcessor('NoiseSuppressorDtlnWorklet', NoiseSuppressorDtlnWorklet);
