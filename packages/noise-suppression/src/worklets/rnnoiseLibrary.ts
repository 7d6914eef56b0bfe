import createLibrary from '@jitsi/rnnoise-wasm/dist/rnnoise-sync.js';

/** RNNoise as C code sees it: pointers are byte positions in its memory. */
export interface RnnoiseLibrary {
  /** Replaced when the memory grows, so read it anew each time. */
  HEAPF32: Float32Array;
  /** Gives 0 when there is no memory left. */
  _malloc(bytes: number): number;
  _free(pointer: number): void;
  _rnnoise_create(): number;
  _rnnoise_destroy(state: number): void;
  /** Gives the probability that the frame holds a voice. Both frames may be the same. */
  _rnnoise_process_frame(state: number, outputFrame: number, inputFrame: number): number;
}

/** Of the package's two builds this is the one that needs no waiting. It also has the better model. */
export const createRnnoiseLibrary = (): RnnoiseLibrary => createLibrary() as RnnoiseLibrary;
