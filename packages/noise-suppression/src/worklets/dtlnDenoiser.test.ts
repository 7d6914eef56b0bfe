/*
 * Drives the denoiser block by block with fake engines that halve, fail, hang or arrive late, and
 * checks both what is played and what is posted. Time is a plain number and the engine's answers
 * are promises, so each test decides when time passes and when an answer lands. Between blocks a
 * test awaits `settle`, whose `setImmediate` runs after the pending promise callbacks; without it
 * a frame's result could not reach the output ring before the next block.
 */
import { expect, test } from 'vitest';

import { DtlnDenoiser, type DtlnMessage } from './dtlnDenoiser';
import type { DtlnEngine } from './dtlnEngine';

/**
 * Four blocks make one frame, so here a frame begins and ends at a block's edge.
 */
const BLOCK = 128;
const FRAME = 512;

/** Settles all that is settled by now. */
const settle = () => new Promise((resolve) => setImmediate(resolve));

/** Halves each sample, so that what it has denoised is known from what has only passed through. */
function createEngine(overrides: Partial<DtlnEngine<string>> = {}) {
  const destroyed: string[] = [];
  const engine: DtlnEngine<string> = {
    create: async () => 'handle',
    // Filled before the promise resolves, because the denoiser takes the output right after
    // awaiting it.
    denoise: async (_handle, input, output) => output.set(input.map((value) => value / 2)),
    destroy: async (handle) => void destroyed.push(handle),
    ...overrides,
  };
  return { engine: engine as DtlnEngine, destroyed };
}

function createDenoiser(engineModule: Promise<DtlnEngine>, { sampleRate = 16_000 } = {}) {
  const messages: DtlnMessage[] = [];
  const clock = { now: 0 };
  const denoiser = new DtlnDenoiser({
    engineModule,
    sampleRate,
    post: (message) => messages.push(message),
    now: () => clock.now,
  });
  /** Gives what comes out for a block of this value, on two channels. */
  const play = (value: number) => {
    const output = [new Float32Array(BLOCK), new Float32Array(BLOCK)];
    denoiser.process(new Float32Array(BLOCK).fill(value), output);
    expect(output[1]).toEqual(output[0]);
    // A block holds one value throughout, so its first sample tells which block is heard.
    return output[0]?.[0];
  };
  return { denoiser, messages, clock, play };
}

test('denoised sound comes out in order, and the input fills in until there is some', async () => {
  const { messages, play } = createDenoiser(Promise.resolve(createEngine().engine));
  // The handle isn't there yet, so this block passes through without being collected, and the
  // first frame begins with the next one.
  expect(play(1)).toBe(1);
  await settle();
  expect(messages).toEqual([{ type: 'ready' }]);

  const played: (number | undefined)[] = [];
  // Long enough to go round both rings.
  for (let block = 1; block <= 300; block += 1) {
    played.push(play(block * 2));
    // oxlint-disable-next-line no-await-in-loop -- the engine answers between two blocks
    await settle();
  }
  // Blocks 1 to 4 fill the first frame, but its result lands only after block 4 has been played,
  // so these four come out unhalved.
  expect(played.slice(0, 4)).toEqual([2, 4, 6, 8]);
  // From here on the sound is four blocks late: block 5 plays half of block 1's value 2, which is
  // 1, and block 300 plays 296.
  expect(played.slice(4)).toEqual(Array.from({ length: 296 }, (_, index) => index + 1));
});

test.each([
  [
    'another sample rate',
    createEngine().engine,
    48_000,
    {
      type: 'warning',
      message: 'DTLN expects 16000 Hz mono input, received 48000 Hz. Falling back to passthrough.',
      details: { expectedSampleRate: 16_000, actualSampleRate: 48_000 },
    },
  ],
  [
    'an engine that fails to load',
    new Error('no engine'),
    16_000,
    {
      type: 'error',
      message: 'DTLN init failed: no engine',
      details: { errorMessage: 'no engine', initElapsedMs: 0 },
    },
  ],
  [
    'an engine that fails at work',
    createEngine({ denoise: () => Promise.reject(new Error('no memory')) }).engine,
    16_000,
    {
      type: 'error',
      message: 'DTLN processing failed: no memory',
      details: { errorMessage: 'no memory', processedFrameCount: 0, queuedInputSamples: 0, queuedOutputSamples: 0 },
    },
  ],
])('%s is reported once, and the sound passes through', async (_name, engine, sampleRate, message) => {
  const engineModule = engine instanceof Error ? Promise.reject(engine) : Promise.resolve(engine);
  const { messages, play } = createDenoiser(engineModule, { sampleRate });
  await settle();
  for (let block = 1; block <= 20; block += 1) {
    expect(play(block)).toBe(block);
    // oxlint-disable-next-line no-await-in-loop -- the engine answers between two blocks
    await settle();
  }
  // The engine that fails at work has been ready before, so that message is left out. It fails on
  // the frame that block 4 completes.
  expect(messages.filter(({ type }) => type !== 'ready')).toEqual([message]);
});

test('a slow start is reported once, after five seconds', () => {
  // This promise never settles. The denoiser looks at the clock when a block is played, so moving
  // `now` is enough and nothing has to be awaited.
  const { messages, clock, play } = createDenoiser(new Promise(() => {}));
  for (const now of [4999, 5000, 9000]) {
    clock.now = now;
    expect(play(1)).toBe(1);
    expect(messages).toHaveLength(now < 5000 ? 0 : 1);
  }
  expect(messages).toEqual([
    {
      type: 'warning',
      message: 'DTLN initialization is taking too long.',
      details: { initElapsedMs: 5000, timeoutMs: 5000 },
    },
  ]);
});

test('an engine that falls behind loses whole frames, which is reported once', async () => {
  const { messages, play } = createDenoiser(
    Promise.resolve(createEngine({ denoise: () => new Promise(() => {}) }).engine),
  );
  await settle();
  // One frame is with the engine, 32 wait, and two more find no room.
  for (let block = 0; block < ((1 + 32 + 2) * FRAME) / BLOCK; block += 1) expect(play(1)).toBe(1);
  // The report goes out with the first dropped frame and therefore counts 1; the second adds no
  // message. Before it comes only `ready`.
  expect(messages.slice(1)).toEqual([
    {
      type: 'warning',
      message: 'DTLN processing is overloaded. Dropping buffered audio frames.',
      details: { droppedInputFrames: 1, queuedInputSamples: 16_384, bufferCapacity: 16_384 },
    },
  ]);
});

test('the engine is released once, also when it arrives after the end', async () => {
  const early = createEngine();
  const { denoiser, play } = createDenoiser(Promise.resolve(early.engine));
  await settle();
  denoiser.destroy();
  denoiser.destroy();
  expect(early.destroyed).toEqual(['handle']);
  expect(play(3)).toBe(3);

  let finish = (_handle: string) => {};
  const late = createEngine({
    create: () =>
      new Promise((resolve) => {
        finish = resolve;
      }),
  });
  const { denoiser: ended, messages } = createDenoiser(Promise.resolve(late.engine));
  // Lets `init` get as far as `create`, which sets `finish`, so that the end falls while the
  // handle is still awaited.
  await settle();
  ended.destroy();
  finish('late handle');
  await settle();
  expect([late.destroyed, messages]).toEqual([['late handle'], []]);
});

test('without input there is silence', () => {
  const { denoiser } = createDenoiser(new Promise(() => {}));
  // Filled with ones, so the test passes only if silence is really written.
  const output = [new Float32Array(BLOCK).fill(1)];
  denoiser.process(undefined, output);
  expect(output[0]?.some(Boolean)).toBe(false);
});
