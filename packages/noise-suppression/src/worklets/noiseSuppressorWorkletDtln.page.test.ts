/*
 * Loads the packaged worklet into an offline audio context and checks that a tone gets through
 * although nothing can denoise it, and that the reason reaches the page.
 */
import { expect, test } from 'vitest';

import { loadDefaultAssets } from '../index';

test.each([
  [16_000, 'DTLN init failed: This build has no DTLN engine'],
  [48_000, 'DTLN expects 16000 Hz mono input, received 48000 Hz. Falling back to passthrough.'],
])('at %d Hz the sound passes through, and the page is told why', async (sampleRate, message) => {
  const { dtln } = await loadDefaultAssets();
  const context = new OfflineAudioContext(1, sampleRate, sampleRate);
  await context.audioWorklet.addModule(dtln);
  const node = new AudioWorkletNode(context, 'NoiseSuppressorDtlnWorklet');
  const report = new Promise((resolve) => {
    node.port.addEventListener('message', ({ data }) => resolve(data));
    // A port that is listened to with `addEventListener` delivers nothing until it is started.
    node.port.start();
  });
  const source = new OscillatorNode(context);
  source.connect(node).connect(context.destination);
  source.start();
  const samples = (await context.startRendering()).getChannelData(0);
  // A sine oscillator peaks at 1, so a lower peak would mean altered sound.
  expect(samples.reduce((most, sample) => Math.max(most, sample), 0)).toBeCloseTo(1);
  expect(await report).toMatchObject({ message });
});
