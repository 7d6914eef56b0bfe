/*
 * Renders whole sounds offline through the packaged RNNoise worklet and measures what comes out:
 * levels for voice, noise and silence, and the blocks that stay empty at the start.
 */
import { beforeAll, expect, test } from 'vitest';

import { loadDefaultAssets } from '../index';
import { makeNoise, makeVoice, SAMPLE_RATE } from '../testing/sounds';

const BLOCK = 128;

let rnnoise: string;
beforeAll(async () => {
  ({ rnnoise } = await loadDefaultAssets());
});

/** Plays one channel through the worklet; without samples its input is not connected. */
async function denoise(samples: Float32Array<ArrayBuffer> | undefined, length = samples?.length ?? 0) {
  const context = new OfflineAudioContext(2, length, SAMPLE_RATE);
  await context.audioWorklet.addModule(rnnoise);
  const node = new AudioWorkletNode(context, 'NoiseSuppressorRnnoiseWorklet', { outputChannelCount: [2] });
  node.connect(context.destination);
  if (samples) {
    const source = context.createBufferSource();
    source.buffer = new AudioBuffer({ length, sampleRate: SAMPLE_RATE });
    source.buffer.copyToChannel(samples, 0);
    source.connect(node);
    source.start();
  }
  const rendered = await context.startRendering();
  return [rendered.getChannelData(0), rendered.getChannelData(1)] as const;
}

/** Mean level in dB. */
function measureLevel(samples: Float32Array, fromSecond: number, toSecond: number) {
  const part = samples.subarray(fromSecond * SAMPLE_RATE, toSecond * SAMPLE_RATE);
  // The tiny addend keeps the logarithm finite: pure silence gives -120 dB.
  return 10 * Math.log10(part.reduce((sum, value) => sum + value ** 2, 0) / part.length + 1e-12);
}

test('a noisy voice keeps its strength, and the noise after it is gone', async () => {
  const noise = makeNoise(4 * SAMPLE_RATE);
  const voice = makeVoice(3 * SAMPLE_RATE);
  // The voice ends after three seconds and the noise goes on alone for a fourth.
  const noisy = noise.map((value, index) => value * 0.03 + (voice[index] ?? 0));
  const [denoised, second] = await denoise(noisy);
  // The first second is left out, since RNNoise adapts from frame to frame.
  expect(Math.abs(measureLevel(denoised, 1, 3) - measureLevel(noisy, 1, 3))).toBeLessThan(2);
  // 20 dB less is a hundredth of the power.
  expect(measureLevel(denoised, 3.5, 4)).toBeLessThan(measureLevel(noisy, 3.5, 4) - 20);
  expect(second).toEqual(denoised);
});

test('after seven blocks the sound comes out without a gap', async () => {
  const [denoised] = await denoise(makeVoice(40 * BLOCK));
  const silentBlocks = Array.from({ length: 40 }, (_, block) => block + 1).filter((block) =>
    denoised.subarray((block - 1) * BLOCK, block * BLOCK).every((value) => value === 0),
  );
  // Block 4 brings 512 samples, enough for the first frame of 480. Blocks 4 to 6 play 384 of
  // those, still silent here, and block 7 finds only 96 left and plays none. With block 8, 960 are
  // denoised, and from then on there is enough for each block.
  expect(silentBlocks).toEqual([1, 2, 3, 4, 5, 6, 7]);
});

test.each([
  ['silence', new Float32Array(SAMPLE_RATE)],
  ['no input', undefined],
])('%s stays silent', async (_name, samples) => {
  const [denoised] = await denoise(samples, SAMPLE_RATE);
  expect(measureLevel(denoised, 0, 1)).toBeLessThan(-100);
});
