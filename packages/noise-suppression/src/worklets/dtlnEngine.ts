export interface DtlnEngine<Handle = unknown> {
  create(): Promise<Handle>;
  /** Settles once `output` is filled. Both frames have 512 samples of 16000 Hz. */
  denoise(handle: Handle, input: Float32Array, output: Float32Array): Promise<void>;
  destroy(handle: Handle): Promise<void>;
}

/** No engine comes with the client yet, so the processor reports this once and passes the sound through. */
export const dtlnEngine: Promise<DtlnEngine> = Promise.reject(new Error('This build has no DTLN engine'));
// Only a processor at 16000 Hz ever asks for it.
dtlnEngine.catch(() => {});
