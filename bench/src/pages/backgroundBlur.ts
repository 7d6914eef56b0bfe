// Three things to measure: blurring a camera's background, and the two parts that no blurring can do without.
import { loadAndCompile, loadLiteRt, Tensor } from '@litertjs/core';
import runtimeScript from '@litertjs/core/wasm/litert_wasm_compat_internal.js?url&no-inline';
import runtimeFile from '@litertjs/core/wasm/litert_wasm_compat_internal.wasm?url';
import modelFile from '@mediapipe/selfie_segmentation/selfie_segmentation_landscape.tflite?url';
import { createVideoProcessor } from '@pelora/video-processor';
import { SegmentationRenderer } from '@pelora/video-processor/renderer';

const WIDTH = 320;
const HEIGHT = 180;
/** In microseconds, as if the camera gave 30 a second. */
const FRAME_DURATION = 33_333;

/**
 * Declared by hand and read off the global object with a cast, so nothing checks that the browser
 * has them; where one is undefined, `new` in `prepareBlur` throws.
 */
type Streams = {
  MediaStreamTrackProcessor: new (options: { track: MediaStreamTrack }) => { readable: ReadableStream<VideoFrame> };
  MediaStreamTrackGenerator: new (options: {
    kind: 'video';
  }) => MediaStreamTrack & { writable: WritableStream<VideoFrame> };
};
const { MediaStreamTrackProcessor, MediaStreamTrackGenerator } = globalThis as unknown as Streams;

/**
 * Frames sent to a worker and not yet answered by a message of type `frame`.
 */
let inFlight = 0;
let mostInFlight = 0;
// Replaces the global constructor, so only workers made through that name from here on are
// counted; this has to run before `createVideoProcessor` is called. `extends Worker` is evaluated
// before the assignment and still means the browser's own class.
globalThis.Worker = class CountingWorker extends Worker {
  constructor(url: string | URL, options?: WorkerOptions) {
    super(url, options);
    this.addEventListener('message', ({ data }: MessageEvent<{ type: string }>) => {
      if (data.type === 'frame') inFlight -= 1;
    });
  }

  override postMessage(message: { type: string }, transfer: never) {
    if (message.type === 'frame') inFlight += 1;
    // A high-water mark over the life of the page, as nothing sets it back: two frames sent before
    // one returns leave it at 2.
    mostInFlight = Math.max(mostInFlight, inFlight);
    super.postMessage(message, transfer);
  }
};

function paintPicture(): OffscreenCanvas {
  const canvas = new OffscreenCanvas(WIDTH, HEIGHT);
  const context = canvas.getContext('2d')!;
  // 40 stripes of 8 pixels, with hues from 0 to 312.
  for (let x = 0; x < WIDTH; x += 8) {
    context.fillStyle = `hsl(${x}, 60%, 50%)`;
    context.fillRect(x, 0, 8, HEIGHT);
  }
  return canvas;
}

/** Gives the processor a frame whenever the one before has come out, so it runs as fast as it can. */
async function prepareBlur() {
  const picture = paintPicture();
  const camera = new MediaStreamTrackGenerator({ kind: 'video' });
  // A generated track knows no size before its first frame, and can't be told its frame rate.
  camera.clone = () =>
    Object.assign(MediaStreamTrack.prototype.clone.call(camera), {
      applyConstraints: async () => {},
      // As own properties of the clone, these two hide the prototype's methods, so whoever clones
      // the camera reads 320 by 180.
      getSettings: () => ({ width: WIDTH, height: HEIGHT }),
    });
  const writer = camera.writable.getWriter();
  let timestamp = 0;
  const feed = () => {
    // Each frame needs a later time than the one before: 33333, then 66666, and so on.
    timestamp += FRAME_DURATION;
    return writer.write(new VideoFrame(picture, { timestamp }));
  };

  const processor = await createVideoProcessor();
  // Nothing else feeds the camera while `start` is pending. Once it has resolved the timer ends,
  // and frames come only from the returned step.
  const timer = setInterval(() => void feed(), 100);
  const track = await processor.start({
    videoTrack: camera,
    backgroundSource: { type: 'blur' },
    onChangeFps() {},
  });
  clearInterval(timer);
  const reader = new MediaStreamTrackProcessor({ track }).readable.getReader();
  return async () => {
    await feed();
    const { value: frame } = await reader.read();
    if (!frame) throw new Error('The processor has stopped');
    // A frame holds its picture's memory until it is closed; waiting for garbage collection could
    // stall the stream.
    frame.close();
  };
}

/** The draws alone: the pictures are uploaded once. */
function prepareDraws() {
  class BareRenderer extends SegmentationRenderer {
    #loaded: ReturnType<SegmentationRenderer['loadTextures']> | undefined;
    protected override loadTextures(pictures: Parameters<SegmentationRenderer['loadTextures']>[0]) {
      // The first call uploads and keeps the result; later calls get that back, whatever pictures
      // they bring.
      return (this.#loaded ??= super.loadTextures(pictures));
    }
  }
  const canvas = new OffscreenCanvas(WIDTH, HEIGHT);
  const renderer = new BareRenderer(canvas);
  // A canvas has a single context, so this shares the renderer's and `readPixels` waits for its
  // draws. Asking for another kind than the renderer did would give null.
  const gl = canvas.getContext('webgl')!;
  const image = paintPicture().getContext('2d')!.getImageData(0, 0, WIDTH, HEIGHT);
  const segmentationMask = new ImageData(256, 192);
  const resizedImage = new ImageData(256, 192);
  const pixel = new Uint8Array(4);
  return async () => {
    renderer.draw({ image, resizedImage, segmentationMask });
    // Waits until all is drawn.
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, pixel);
  };
}

async function prepareModel() {
  // Has to be there before the runtime loads, which asks `locateFile` for its wasm file; the
  // answer is the bundled address, whatever name is asked for.
  Object.assign(globalThis, { Module: { locateFile: () => runtimeFile, printErr() {} } });
  await loadLiteRt(runtimeScript);
  const model = await loadAndCompile(modelFile, { accelerator: 'wasm' });
  // 110592 zeros, one picture of 144 rows, 256 columns and 3 channels, reused by all runs.
  const input = new Tensor(new Float32Array(144 * 256 * 3), [1, 144, 256, 3]);
  return async () => {
    // Results live outside the garbage-collected heap and would pile up with each run; the input
    // stays for the next one.
    for (const tensor of await model.run([input])) tensor.delete();
  };
}

const prepare = { blur: prepareBlur, draws: prepareDraws, model: prepareModel };
const steps: Partial<Record<keyof typeof prepare, () => Promise<void>>> = {};

/**
 * The first call for a part also prepares it, and later ones reuse its step. A call with 0 frames
 * therefore prepares without running, which keeps the setup out of a later measurement.
 */
async function runFrames(part: keyof typeof prepare, frames: number): Promise<void> {
  const step = (steps[part] ??= await prepare[part]());
  // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
  for (let frame = 0; frame < frames; frame += 1) await step();
}

Object.assign(globalThis, { runFrames, getMostInFlight: () => mostInFlight });
