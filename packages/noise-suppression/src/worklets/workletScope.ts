// What an audio worklet finds in its global scope. It has no fetch, no URL, no timers and no dynamic import.

interface WorkletProcessor {
  readonly port: MessagePort;
}

interface WorkletScope {
  /** Samples per second of the audio context. */
  readonly sampleRate: number;
  readonly AudioWorkletProcessor: new () => WorkletProcessor;
  registerProcessor(
    name: string,
    /** `process` gets one array a channel, for each input and output. False lets the browser drop the processor. */
    processor: new () => WorkletProcessor & { process(inputs: Float32Array[][], outputs: Float32Array[][]): boolean },
  ): void;
}

export const workletScope = globalThis as unknown as WorkletScope;
