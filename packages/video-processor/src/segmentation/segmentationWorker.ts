/*
 * Takes commands one message at a time and answers through `post`. A create command loads the
 * model into the module's memory and notes where its tensors lie; each frame after that is written
 * into the input, run, and sent back as the alpha of an RGBA picture together with its own
 * buffers. The last mask is kept between frames, because it is part of the next input. Frames that
 * come before a model is ready are dropped without a reply.
 */
import type { SegmentationCommand, SegmentationReply, SegmentationSettings } from './messages';
import type { SegmentationModule } from './segmentationModule';

/** Rows first, as the key names them. */
const SIZES = { '192x256': { rows: 192, columns: 256 } } as const;

export type SegmentationWorkerOptions = {
  createModule(wasmPath: string, log: (text: string) => void): Promise<SegmentationModule>;
  loadModelFile(modelPath: string): Promise<Uint8Array>;
  post(reply: SegmentationReply, transfer: Transferable[]): void;
};

/**
 * The two offsets are indexes into HEAPF32, not bytes.
 */
type Settings = SegmentationSettings & { numThreads: number; inputMemoryOffset: number; outputMemoryOffset: number };
type FrameCommand = Extract<SegmentationCommand, { type: 'frame' }>;

/** Finds the person in one camera frame after another. */
export class SegmentationWorker {
  /**
   * Set last in `create`, so its presence means that the model is loaded and the offsets are
   * known.
   */
  private module: SegmentationModule | undefined;
  /**
   * Fractions as the model gave them, neither rounded nor clamped; zeros before the first frame.
   */
  private maskArray: Float32Array | undefined;
  private hasDebug = false;
  private settings: Settings = {
    processSizeKey: '192x256',
    inputMemoryOffset: 0,
    outputMemoryOffset: 0,
    numThreads: 2,
  };
  /** Buffers of earlier masks that the page has no more use for. */
  private readonly spareBuffers: ArrayBuffer[] = [];

  constructor(private readonly options: SegmentationWorkerOptions) {}

  async handleMessage(message: SegmentationCommand): Promise<void> {
    try {
      // Only a create waits. Other messages can be handled in the meantime, and frames among them
      // still meet the state from before.
      if (message.type === 'create') await this.create(message);
      else if (message.type === 'frame') this.segment(message);
      else if (message.type === 'params') this.updateSettings(message.params);
      else this.write('warn', 'unhandled event', message);
    } catch (error) {
      this.write('warn', 'onmessage error', error);
      this.options.post({ type: 'error', error }, []);
    }
  }

  private async create(message: Extract<SegmentationCommand, { type: 'create' }>) {
    const { debug, modelPath, wasmPath, settings } = message;
    this.hasDebug = debug;
    this.write('log', '[onmessage create]', message);
    this.write('log', '[createModel]', modelPath, settings, debug);
    try {
      const module = await this.options.createModule(wasmPath, (text) => this.write('log', text));
      this.write('log', '[loadModel][modelPath]', modelPath);
      const file = await this.options.loadModelFile(modelPath);
      this.write('log', 'Model buffer size:', file.byteLength);
      const modelOffset = module._getModelBufferMemoryOffset();
      this.write('log', 'Model buffer memory offset:', modelOffset);
      this.write('log', 'Loading model buffer...');
      module.HEAPU8.set(file, modelOffset);
      const numThreads = settings.numThreads ?? this.settings.numThreads;
      this.write('log', '_loadModel result:', module._loadModel(file.byteLength, numThreads));

      const { rows, columns } = SIZES[settings.processSizeKey ?? this.settings.processSizeKey];
      this.maskArray = new Float32Array(rows * columns);
      // From bytes to floats: byte 16 becomes index 4. From here to the assignment of the module
      // nothing is awaited, so no frame can meet new offsets with an old module.
      this.updateSettings({
        inputMemoryOffset: module._getInputMemoryOffset(0) / Float32Array.BYTES_PER_ELEMENT,
        outputMemoryOffset: module._getOutputMemoryOffset(0) / Float32Array.BYTES_PER_ELEMENT,
        ...settings,
      });
      this.module = module;
    } catch (error) {
      // After a failed create, later frames are dropped instead of going to a model loaded
      // earlier.
      this.module = undefined;
      this.write('warn', 'simd error', error);
      this.options.post({ type: 'error', error }, []);
      return;
    }
    this.options.post({ type: 'ready', supportsResizedOnlyFrames: true }, []);
  }

  /**
   * `type` and the old mask's buffer are taken out here, so that `request` holds just what goes
   * back to the sender.
   */
  private segment({ type, previousSegmentationBuffer, ...request }: FrameCommand) {
    checkRequest(request);
    // An empty buffer, which a transferred one is too, has no room for a mask.
    if (previousSegmentationBuffer?.byteLength) this.spareBuffers.push(previousSegmentationBuffer);
    const { module, maskArray } = this;
    if (!module || !maskArray) {
      this.write('warn', module ? 'no maskArray created' : 'no tfliteSIMD instance!');
      return;
    }

    this.runModel(module, maskArray, new Uint8Array(request.resizedBuffer));
    const { rows, columns } = SIZES[this.settings.processSizeKey];
    const segmentationBuffer = this.takeBuffer(maskArray.length * 4);
    // Rounds and keeps within 0 to 255 by itself.
    const pixels = new Uint8ClampedArray(segmentationBuffer);
    // Writes the alpha alone: 0.5 becomes 127.5 and is stored as 128. The colours stay as the
    // buffer had them.
    for (let pixel = 0; pixel < maskArray.length; pixel += 1) pixels[pixel * 4 + 3] = (maskArray[pixel] ?? 0) * 255;

    const { resizedBuffer, imageBuffer } = request;
    // The listed buffers change owner with the reply, so all reading and writing of them has to be
    // finished by now. An absent picture must not be in the list.
    this.options.post({ type, segmentationBuffer, segmentationWidth: columns, segmentationHeight: rows, ...request }, [
      segmentationBuffer,
      resizedBuffer,
      ...(imageBuffer ? [imageBuffer] : []),
    ]);
  }

  /** Leaves the new mask in `maskArray`, where the next frame's input takes it from. */
  private runModel(module: SegmentationModule, maskArray: Float32Array, pixels: Uint8Array) {
    const { inputMemoryOffset, outputMemoryOffset } = this.settings;
    // A view, not a copy: what the loop writes lands directly in the model's input.
    const input = module.HEAPF32.subarray(inputMemoryOffset, inputMemoryOffset + maskArray.length * 4);
    for (let pixel = 0, place = 0; pixel < maskArray.length; pixel += 1, place += 4) {
      input[place] = (pixels[place] ?? 0) / 255;
      input[place + 1] = (pixels[place + 1] ?? 0) / 255;
      input[place + 2] = (pixels[place + 2] ?? 0) / 255;
      // Takes the place of the picture's alpha, which the model doesn't get.
      input[place + 3] = maskArray[pixel] ?? 0;
    }
    module._runInference();
    module._updateRecurrentState(1, 1);
    // Read anew: the module's memory may have grown.
    maskArray.set(module.HEAPF32.subarray(outputMemoryOffset, outputMemoryOffset + maskArray.length));
  }

  /**
   * A spare that is too short has already left the list and is not put back, so it is not tried
   * again.
   */
  private takeBuffer(byteLength: number): ArrayBuffer {
    const spare = this.spareBuffers.pop();
    return spare && spare.byteLength >= byteLength ? spare : new ArrayBuffer(byteLength);
  }

  private updateSettings(settings: Partial<Settings>) {
    Object.assign(this.settings, settings);
    this.write('log', 'settings updated');
  }

  private write(method: 'log' | 'warn', ...values: unknown[]) {
    if (this.hasDebug) console[method]('[segmentation-worker]', ...values);
  }
}

/**
 * Throws before the frame changes anything, and `handleMessage` turns that into an error reply. A
 * width or height of 0 counts as missing. The frame number matters only without a picture, as it
 * is then the one link to the kept camera frame.
 */
function checkRequest({ imageBuffer, imageWidth, imageHeight, frameId }: Omit<FrameCommand, 'type'>) {
  const hasImage = Boolean(imageBuffer);
  if (hasImage !== Boolean(imageWidth) || hasImage !== Boolean(imageHeight))
    throw new Error('Incomplete full image data');
  if (!hasImage && !(Number.isSafeInteger(frameId) && Number(frameId) >= 1))
    throw new Error('Invalid resized-only frameId');
}
