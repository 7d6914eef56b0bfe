/*
 * Renders looped noise offline, with or without the noise suppressor, so that the two durations
 * can be compared from outside.
 */
import { loadDefaultAssets } from '@pelora/noise-suppression';

const SAMPLE_RATE = 48_000;

/** Renders noise as fast as it goes. */
async function render(seconds: number, isDenoised: boolean): Promise<void> {
  const context = new OfflineAudioContext(1, seconds * SAMPLE_RATE, SAMPLE_RATE);
  const source = context.createBufferSource();
  // One second of noise, looped to fill the length: 10 seconds render 480000 samples.
  source.buffer = new AudioBuffer({ length: SAMPLE_RATE, sampleRate: SAMPLE_RATE });
  source.buffer.copyToChannel(
    new Float32Array(SAMPLE_RATE).map(() => Math.random() / 10),
    0,
  );
  source.loop = true;
  source.start();
  if (isDenoised) {
    // The module registers the processor's name, so the node can't be made before it has loaded.
    await context.audioWorklet.addModule((await loadDefaultAssets()).rnnoise);
    source.connect(new AudioWorkletNode(context, 'NoiseSuppressorRnnoiseWorklet')).connect(context.destination);
  } else {
    source.connect(context.destination);
  }
  await context.startRendering();
}

Object.assign(globalThis, { render });
