/*
 * Drives the worker class without a real worker, model or network. A fake module computes a mask
 * that can be predicted from the input, and the replies are collected in a list instead of being
 * posted. Nothing is transferred here, so the buffers stay readable and can be compared by
 * identity after a reply.
 */
import { expect, test, vi } from 'vitest';

import type { SegmentationCommand, SegmentationReply } from './messages';
import type { SegmentationModule } from './segmentationModule';
import { SegmentationWorker } from './segmentationWorker';

const PIXELS = 256 * 192;
/**
 * In bytes and not zero, so a worker that took it for an index into HEAPF32 would miss the input:
 * 16 bytes are index 4. The 8 byte model file at offset 0 also fits before it.
 */
const INPUT = 16;
const OUTPUT = INPUT + PIXELS * 4 * 4;

/** Its mask is the picture's red, and half of the mask before. */
function createModule(): SegmentationModule {
  const memory = new ArrayBuffer(OUTPUT + PIXELS * 4);
  const HEAPF32 = new Float32Array(memory);
  return {
    HEAPU8: new Uint8Array(memory),
    HEAPF32,
    _getModelBufferMemoryOffset: () => 0,
    _loadModel: () => 0,
    _getInputMemoryOffset: () => INPUT,
    _getOutputMemoryOffset: () => OUTPUT,
    _runInference() {
      for (let pixel = 0; pixel < PIXELS; pixel += 1) {
        const place = INPUT / 4 + pixel * 4;
        // Reading the fourth number makes the result depend on the previous mask, which shows
        // whether the worker feeds it back.
        HEAPF32[OUTPUT / 4 + pixel] = HEAPF32[place]! + HEAPF32[place + 3]! / 2;
      }
    },
    _updateRecurrentState() {},
  };
}

const create: SegmentationCommand = {
  type: 'create',
  debug: false,
  modelPath: 'model',
  wasmPath: 'runtime',
  settings: { modelKey: '192x256', processSizeKey: '192x256' },
};

function createFrame(red: number, changes: object = {}): Extract<SegmentationCommand, { type: 'frame' }> {
  const pixels = new Uint8Array(PIXELS * 4).fill(red);
  const size = { resizedBuffer: pixels.buffer, resizedWidth: 256, resizedHeight: 192 };
  return { type: 'frame', ...size, timestamp: 7, duration: 3, frameId: 1, ...changes };
}

/**
 * With `isReady` false no create message is sent, so the worker has no module yet.
 */
async function createWorker({ isReady = true, load = async () => new Uint8Array(8) } = {}) {
  const replies: SegmentationReply[] = [];
  const worker = new SegmentationWorker({
    createModule: async () => createModule(),
    loadModelFile: load,
    post: (reply) => replies.push(reply),
  });
  if (isReady) await worker.handleMessage(create);
  const segment = async (frame: SegmentationCommand) => {
    await worker.handleMessage(frame);
    const reply = replies.at(-1);
    // A refused or dropped frame leaves another reply, or none, at the end of the list.
    if (reply?.type !== 'frame') throw new Error('There was no mask');
    return { reply, mask: new Uint8Array(reply.segmentationBuffer) };
  };
  return { worker, replies, segment };
}

test('a mask is the alpha of a picture, and the next frame sees it', async () => {
  const { replies, segment } = await createWorker();
  expect(replies).toEqual([{ type: 'ready', supportsResizedOnlyFrames: true }]);
  const first = createFrame(100);
  const { reply, mask } = await segment(first);
  // Only the alpha is written; the colours keep the zeros of a new buffer.
  expect([...mask.subarray(-4)]).toEqual([0, 0, 0, 100]);
  expect(reply).toEqual({
    ...first,
    segmentationBuffer: mask.buffer,
    segmentationWidth: 256,
    segmentationHeight: 192,
  });
  // 100 from the picture and half of the 100 before give 150. The next frame comes to 255 + 75 =
  // 330, which the clamped array holds at 255.
  expect((await segment(createFrame(100))).mask[3]).toBe(150);
  expect((await segment(createFrame(255))).mask[3]).toBe(255);
});

test('the buffer of an old mask is used again, unless it is too short', async () => {
  const { segment } = await createWorker();
  const old = new ArrayBuffer(PIXELS * 4);
  expect((await segment(createFrame(1, { previousSegmentationBuffer: old }))).reply.segmentationBuffer).toBe(old);
  // A mask needs 256 x 192 x 4 = 196,608 bytes, so this one is dropped and a new buffer made.
  const { reply } = await segment(createFrame(1, { previousSegmentationBuffer: new ArrayBuffer(4) }));
  expect(reply.segmentationBuffer.byteLength).toBe(PIXELS * 4);
});

// The first two have no full picture and so need a frame number from 1; the others bring only some
// of the three image fields.
test.each([
  [{ frameId: 0 }, 'Invalid resized-only frameId'],
  [{ frameId: undefined }, 'Invalid resized-only frameId'],
  [{ imageWidth: 640 }, 'Incomplete full image data'],
  [{ imageBuffer: new ArrayBuffer(4), imageWidth: 1 }, 'Incomplete full image data'],
])('a frame with %j is refused: %s', async (changes, message) => {
  const { worker, replies } = await createWorker();
  await worker.handleMessage(createFrame(1, changes));
  // The first reply is the one that says the worker is ready.
  expect(replies.slice(1)).toEqual([{ type: 'error', error: new Error(message) }]);
});

test('a frame before the model is ready has no reply', async () => {
  const { worker, replies } = await createWorker({ isReady: false });
  await worker.handleMessage(createFrame(1));
  expect(replies).toEqual([]);
});

// The failed create leaves no module, so the frame is dropped silently and the list still holds
// one error.
test('a model that cannot be loaded is an error, and so is no later frame', async () => {
  const error = new Error('Not found');
  const { worker, replies } = await createWorker({ load: () => Promise.reject(error) });
  await worker.handleMessage(createFrame(1));
  expect(replies).toEqual([{ type: 'error', error }]);
});

test('it writes to the console only when told to', async () => {
  const log = vi.spyOn(console, 'log').mockReturnValue();
  const { worker } = await createWorker();
  expect(log).not.toHaveBeenCalled();
  // A second create turns the output on before it loads anything, so its own steps are already
  // written. The 8 is the length of the default model file.
  await worker.handleMessage({ ...create, debug: true });
  expect(log).toHaveBeenCalledWith('[segmentation-worker]', 'Model buffer size:', 8);
  log.mockRestore();
});
