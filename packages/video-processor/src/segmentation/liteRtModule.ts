import createRuntime from '@litertjs/core/wasm/litert_wasm_compat_internal.js';

import { resizeRows, type PixelGrid } from './resizeRows';
import type { SegmentationModule } from './segmentationModule';

const COLUMNS = 256;
const INPUT_ROWS = 192;
const PIXELS = COLUMNS * INPUT_ROWS;
const MODEL_CAPACITY = 1 << 20;

type Runtime = Awaited<ReturnType<typeof createRuntime>>;

/**
 * Fits a model for single pictures to what the worker expects. Such a model wants three numbers a pixel and rows of its
 * own, so the previous mask is dropped and the pictures are resized on the way in and out.
 */
export async function createLiteRtModule(wasmPath: string, log: (text: string) => void): Promise<SegmentationModule> {
  const runtime = await createRuntime({ locateFile: () => wasmPath, print: log, printErr: log });
  runtime.setupLogging();

  const memory = new ArrayBuffer(PIXELS * 5 * Float32Array.BYTES_PER_ELEMENT + MODEL_CAPACITY);
  const HEAPU8 = new Uint8Array(memory);
  const HEAPF32 = new Float32Array(memory);
  const input: PixelGrid = { values: HEAPF32.subarray(0, PIXELS * 4), rows: INPUT_ROWS, columns: COLUMNS, stride: 4 };
  const output: PixelGrid = {
    values: HEAPF32.subarray(PIXELS * 4, PIXELS * 5),
    rows: INPUT_ROWS,
    columns: COLUMNS,
    stride: 1,
  };
  const modelOffset = output.values.byteOffset + output.values.byteLength;
  let run = () => {};

  return {
    HEAPU8,
    HEAPF32,
    _getModelBufferMemoryOffset: () => modelOffset,
    _getInputMemoryOffset: () => input.values.byteOffset,
    _getOutputMemoryOffset: () => output.values.byteOffset,
    _loadModel(byteLength) {
      run = compileModel(runtime, HEAPU8.subarray(modelOffset, modelOffset + byteLength), input, output);
      return 0;
    },
    _runInference: () => run(),
    _updateRecurrentState() {},
  };
}

/** Gives a function that runs the model from `input` to `output`. It lives as long as the worker. */
function compileModel(runtime: Runtime, file: Uint8Array, input: PixelGrid, output: PixelGrid): () => void {
  const filePointer = runtime._malloc(file.byteLength);
  runtime.HEAPU8.set(file, filePointer);
  const environment = runtime.LiteRtEnvironment.create(null);
  const model = runtime.loadModel(environment, filePointer, file.byteLength);
  // This build of the runtime has one thread: more would need a page that is isolated from all others.
  const options = {
    environment,
    accelerator: 'wasm' as const,
    cpuOptions: { numThreads: 1 },
    gpuOptions: {},
    webNNOptions: {},
  };
  const compiled = runtime.compileModel(environment, model, options);
  if (compiled instanceof Promise) throw new Error('The segmentation model needs another runtime');

  const inputType = model.getInputTensorType(0, 0);
  const inputRows = getRows(inputType, input.columns, 3);
  const outputRows = getRows(model.getOutputTensorType(0, 0), output.columns, 1);
  const inputTensor = runtime.LiteRtTensorBuffer.createManaged(
    environment,
    runtime.LiteRtTensorBufferType.HOST_MEMORY,
    inputType,
    inputType.bytes(),
  );
  const { READ, WRITE } = runtime.LiteRtTensorBufferLockMode;
  // The runtime's memory is another one after it has grown, so the views are made for each frame.
  const viewTensor = (pointer: number, rows: number, stride: number): PixelGrid => ({
    values: new Float32Array(runtime.HEAPU8.buffer, pointer, rows * input.columns * stride),
    rows,
    columns: input.columns,
    stride,
  });

  return () => {
    resizeRows(input, viewTensor(inputTensor.lock(WRITE), inputRows, 3));
    inputTensor.unlock();
    const outputTensors = compiled.run(0, [inputTensor]);
    if (outputTensors instanceof Promise) throw new Error('The segmentation model needs another runtime');
    try {
      const [mask] = outputTensors;
      if (!mask) throw new Error('The segmentation model gave no mask');
      resizeRows(viewTensor(mask.lock(READ), outputRows, 1), output);
      mask.unlock();
    } finally {
      for (const tensor of outputTensors) tensor.delete();
    }
  };
}

/** Rows of a tensor of one picture, whose other dimensions are fixed. */
function getRows(
  type: ReturnType<ReturnType<Runtime['loadModel']>['getInputTensorType']>,
  columns: number,
  stride: number,
): number {
  const dimensions = type.layout().dimensions();
  const [batch, rows, ...rest] = Array.from({ length: dimensions.size() }, (_, index) => Number(dimensions.get(index)));
  if (batch !== 1 || !rows || rest[0] !== columns || rest[1] !== stride)
    throw new Error(`The segmentation model takes pictures of ${[rows, ...rest].join(' x ')}`);
  return rows;
}
