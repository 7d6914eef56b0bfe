/**
 * A segmentation model with its runtime, in one memory. The model sees 256 x 192 pixels of four numbers: red, green and
 * blue from 0 to 1, and what the mask of the previous frame was there. It gives one number a pixel: how likely a person
 * is there.
 */
export interface SegmentationModule {
  readonly HEAPU8: Uint8Array;
  readonly HEAPF32: Float32Array;
  /** Where the model's file is to be copied to. */
  _getModelBufferMemoryOffset(): number;
  _loadModel(byteLength: number, threadCount: number): number;
  /** Byte positions of the tensors. */
  _getInputMemoryOffset(tensor: number): number;
  _getOutputMemoryOffset(tensor: number): number;
  _runInference(): void;
  /** Hands a model that remembers what it saw on to the next frame. */
  _updateRecurrentState(from: number, to: number): void;
}
