/*
 * Feeds generated sounds frame by frame to one processor and checks the voice probability it
 * settles on, and that samples change only when writing back is asked for.
 */
import { expect, test } from 'vitest';

import { makeNoise, makeVoice } from '../testing/sounds';
import { RnnoiseFrameProcessor } from './rnnoiseFrameProcessor';
import { createRnnoiseLibrary } from './rnnoiseLibrary';

/**
 * At 480 samples a frame this is four seconds of sound.
 */
const FRAMES = 400;

test.each([
  ['a voice', makeVoice, 1],
  ['noise', makeNoise, 0],
])('%s is known as such after a while, and frames are changed only on request', (_name, makeSound, expected) => {
  const processor = new RnnoiseFrameProcessor(createRnnoiseLibrary());
  const length = processor.getSampleLength();
  const samples = makeSound(FRAMES * length);
  const unchanged = samples.slice();
  const probabilities = Array.from({ length: FRAMES }, (_, frame) =>
    processor.processAudioFrame(samples.subarray(frame * length, (frame + 1) * length)),
  );
  // Only the last second counts, when RNNoise has had 300 frames to adapt.
  const lastOnes = probabilities.slice(-100);
  const mean = lastOnes.reduce((sum, probability) => sum + probability, 0) / lastOnes.length;
  expect(Math.abs(mean - expected)).toBeLessThan(0.2);
  expect(samples).toEqual(unchanged);

  processor.processAudioFrame(samples.subarray(0, length), true);
  expect(samples).not.toEqual(unchanged);
  processor.destroy();
  // The second call must do nothing, or the same memory would be freed twice.
  processor.destroy();
});
