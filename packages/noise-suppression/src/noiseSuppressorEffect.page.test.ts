/*
 * Runs the noise suppressor in a real browser, with a real audio context and the browser's
 * microphone track. Small worklet scripts made from blobs stand for processors that report, break
 * down or do nothing. The tests start and stop the effect in various orders, then look at the
 * track, the contexts or the error that comes out.
 */
import { isCancelError } from '@pelora/async';
import { afterEach, beforeEach, expect, test } from 'vitest';

import { NoiseSuppressorEffect, NoiseSuppressorRnnoise } from './index';

type AudioReader = ReadableStreamDefaultReader<AudioData>;
/**
 * Describes just the part of the browser's class that `waitForSound` uses.
 */
type Streams = {
  MediaStreamTrackProcessor: new (options: { track: MediaStreamTrack }) => { readable: { getReader(): AudioReader } };
};

let microphone: MediaStreamTrack;
beforeEach(async () => {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: true });
  microphone = stream.getAudioTracks()[0]!;
});
// The effect stops only the track that it made, so the microphone has to be stopped here.
afterEach(() => microphone.stop());

/** Ends once the track gives a sound: the fake microphone beeps every second. */
async function waitForSound(track: MediaStreamTrack) {
  const { MediaStreamTrackProcessor } = globalThis as unknown as Streams;
  const reader = new MediaStreamTrackProcessor({ track }).readable.getReader();
  // There is no limit of its own: a track that stays silent keeps this waiting until the test
  // times out.
  for (let isSilent = true; isSilent;) {
    // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
    const { value: sound } = await reader.read();
    if (!sound) throw new Error('The track has ended');
    const samples = new Float32Array(sound.numberOfFrames);
    // Plane 0 is the first channel, as floats around 0, so one channel is enough to tell sound
    // from silence.
    sound.copyTo(samples, { planeIndex: 0, format: 'f32-planar' });
    // Frees the memory of the block at once; the samples are already copied.
    sound.close();
    isSilent = samples.every((value) => Math.abs(value) < 0.001);
  }
  await reader.cancel();
}

/** A worklet script whose processor does this with each block. */
const createWorklet = (process: string) =>
  URL.createObjectURL(
    new Blob(
      [`registerProcessor('Test', class extends AudioWorkletProcessor { process([input], [output]) { ${process} } })`],
      { type: 'text/javascript' },
    ),
  );

test('a muted microphone gives a live track with sound, and can be denoised again after a stop', async () => {
  const contexts: AudioContext[] = [];
  const effect = new NoiseSuppressorRnnoise(undefined, { onAudioContextCreated: (context) => contexts.push(context) });
  // A stop before the first start must do nothing.
  await effect.stopEffect();
  for (let start = 0; start < 2; start += 1) {
    // Muted anew in each round, because `startEffect` switches the track on.
    microphone.enabled = false;
    // oxlint-disable no-await-in-loop -- one after another is the purpose
    const processed = await effect.startEffect(microphone);
    expect([processed.readyState, microphone.enabled]).toEqual(['live', true]);
    await waitForSound(processed);
    await effect.stopEffect();
    // The second stop finds the fields already cleared and has nothing left to close.
    await effect.stopEffect();
  }
  // Each start makes a context of its own, so two rounds leave two, both closed.
  expect(contexts.map(({ state }) => state)).toEqual(['closed', 'closed']);
});

test('messages of the processor reach the caller', async () => {
  // The promise below replaces this placeholder at once, before the effect is given `report`.
  let report = (_message: unknown) => {};
  const message = new Promise((resolve) => {
    report = resolve;
  });
  const effect = new NoiseSuppressorEffect(createWorklet(`this.port.postMessage({ type: 'ready' }); return false;`), {
    processorName: 'Test',
    onProcessorMessage: report,
  });
  await effect.startEffect(microphone);
  expect(await message).toEqual({ type: 'ready' });
  await effect.stopEffect();
});

test('a processor that breaks down is passed by, so the user is still heard', async () => {
  const effect = new NoiseSuppressorEffect(createWorklet(`throw new Error('broken');`), { processorName: 'Test' });
  // The broken processor gives only silence, so sound can come only from the direct connection
  // made after its error.
  await waitForSound(await effect.startEffect(microphone));
  await effect.stopEffect();
});

// The first case fails while the script loads, the second when the node is created. Both must
// clean up in the same way.
test.each([
  ['a script that is not there', '/nowhere.js', 'Test'],
  ['a processor that the script does not register', createWorklet('return false;'), 'Other'],
])('%s fails the start and leaves no audio context open', async (_name, url, processorName) => {
  let context: AudioContext | undefined;
  const effect = new NoiseSuppressorEffect(async () => url, {
    processorName,
    // The only way to get at the context here, since a failed start returns nothing.
    onAudioContextCreated: (created) => {
      context = created;
    },
  });
  await expect(effect.startEffect(microphone)).rejects.toBeInstanceOf(DOMException);
  // No polling is needed: the effect waits for the context to close before it passes the error on.
  expect(context?.state).toBe('closed');
});

test('a stop while the script loads cancels the start', async () => {
  const effect = new NoiseSuppressorRnnoise(createWorklet('return false;'));
  const start = effect.startEffect(microphone).catch((error: unknown) => error);
  // The stop clears the context that the start compares with its own. Whether the load then
  // succeeds or fails, the start ends with the cancel error.
  await effect.stopEffect();
  expect(isCancelError(await start)).toBe(true);
});

test('a stop before the script is known cancels the start', async () => {
  let giveUrl = (_url: string) => {};
  const url = new Promise<string>((resolve) => {
    giveUrl = resolve;
  });
  const effect = new NoiseSuppressorEffect(() => url, { processorName: 'Test' });
  // Runs up to the wait for the address before it returns, so its context is already there for the
  // stop to close.
  const start = effect.startEffect(microphone).catch((error: unknown) => error);
  await effect.stopEffect();
  // Given only after the stop, so the start goes on with a closed context and must still report a
  // cancel.
  giveUrl(createWorklet('return false;'));
  expect(isCancelError(await start)).toBe(true);
});

// Only objects count, so the bare string is ignored. `null` needs a check of its own, because its
// `typeof` is also 'object'.
test.each([
  [{ type: 'warning' }, true],
  [{ type: 'error' }, true],
  [{ type: 'ready' }, false],
  ['error', false],
  [null, false],
])('%j is worth a line in the log: %s', (message, isWorthIt) => {
  expect(NoiseSuppressorEffect.shouldLogProcessorMessage(message)).toBe(isWorthIt);
});
