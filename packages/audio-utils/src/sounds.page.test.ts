/*
 * Runs players, tones and the volume meter on the browser's own audio elements and contexts, with
 * sounds made on the spot. The player keeps its element to itself, so the tests spy on the
 * prototype of HTMLMediaElement to catch it. Contexts, files and spies are released through
 * `onTestFinished`, even when an expectation fails.
 */
import { isCancelError } from '@pelora/async';
import { expect, onTestFinished, test, vi } from 'vitest';

import {
  createAudioPlayer,
  createToneBuffer,
  resolvePlayTone,
  resolveVolumeMediaStream,
  TonalProcessor,
} from './index';
import { createSilentFile, createSoundTrack } from './testing/sounds';

test('a sound ends by itself, a looping one when it is stopped', async () => {
  const url = createSilentFile(0.05);
  // Fulfils only at the end of the sound, so a player that missed the end would time out here.
  await createAudioPlayer({ url }).play();

  const looping = createAudioPlayer({ url, loop: true });
  const ended = vi.fn();
  const playing = looping.play().then(ended);
  // The spy is set after `play()` was called, so it catches the element only if the player starts
  // it in a later step.
  const element = await startedElement();
  expect(ended).not.toHaveBeenCalled();
  await looping.stop();
  await playing;
  expect([element.paused, element.hasAttribute('src')]).toEqual([true, false]);
});

/** The audio element that starts next. */
function startedElement(): Promise<HTMLMediaElement> {
  const { promise, resolve } = Promise.withResolvers<HTMLMediaElement>();
  const { play } = HTMLMediaElement.prototype;
  // A `function`, not an arrow, because `this` is the element being played. The real `play` still
  // runs, and the promise fulfils once playback has begun.
  const spy = vi.spyOn(HTMLMediaElement.prototype, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    await play.call(this);
    resolve(this);
  });
  onTestFinished(() => spy.mockRestore());
  return promise;
}

test('a sound stopped before its output device is chosen is never heard', async () => {
  const start = vi.spyOn(HTMLMediaElement.prototype, 'play');
  const choice = Promise.withResolvers<void>();
  const choose = vi.spyOn(HTMLMediaElement.prototype, 'setSinkId').mockReturnValue(choice.promise);
  onTestFinished(() => void vi.restoreAllMocks());
  const player = createAudioPlayer({ url: createSilentFile(0.05), sinkId: 'headphones' });
  const playing = player.play();
  await player.stop();
  // The device choice is still pending here, so `stop` alone must settle the play.
  await playing;
  choice.resolve();
  // Gives code that waits for the choice its turn, so that a late start would show up in the
  // calls.
  await choice.promise;
  expect([choose.mock.calls, start.mock.calls]).toEqual([[['headphones']], []]);
});

test('a second play replaces the first', async () => {
  const player = createAudioPlayer({ url: createSilentFile(0.05), loop: true });
  const first = player.play();
  const second = player.play();
  // A looping sound has no end of its own, so this fulfils only because the second play took over.
  await first;
  await player.stop();
  await second;
});

test('what cannot be played is a failure', async () => {
  const broken = URL.createObjectURL(new Blob(['no sound'], { type: 'audio/wav' }));
  onTestFinished(() => URL.revokeObjectURL(broken));
  await expect(createAudioPlayer({ url: broken }).play()).rejects.toBeDefined();
  const missingDevice = { url: createSilentFile(0.05), sinkId: 'unplugged' };
  await expect(createAudioPlayer({ ...missingDevice, strictSinkId: true }).play()).rejects.toBeDefined();
  // Without strict mode the same missing device is no failure, and the sound plays to its end.
  await createAudioPlayer(missingDevice).play();
});

test('a key is the sum of its two frequencies', () => {
  // Only creates buffers and is never rendered, so a length of one frame is enough.
  const context = new OfflineAudioContext(1, 1, 8000);
  const buffer = createToneBuffer(context, '5', 0.5, 0.5);
  const samples = buffer.getChannelData(0);
  // Correlates the samples with one frequency and gives the amplitude of that part. At volume 0.5
  // each of the two sines has 0.5 / 2 = 0.25. Half a second holds 385 whole periods of 770 Hz but
  // 348.5 of 697 Hz, and rounding to two digits removes the small remainder.
  const amplitudeOf = (frequency: number) => {
    let [real, imaginary] = [0, 0];
    samples.forEach((sample, index) => {
      const angle = (2 * Math.PI * frequency * index) / buffer.sampleRate;
      real += sample * Math.cos(angle);
      imaginary += sample * Math.sin(angle);
    });
    return Number(((2 * Math.hypot(real, imaginary)) / samples.length).toFixed(2));
  };
  expect([buffer.duration, ...[697, 770, 1209, 1336].map(amplitudeOf)]).toEqual([0.5, 0, 0.25, 0, 0.25]);
  expect(() => createToneBuffer(context, 'A', 0.5)).toThrow('The key "A" has no tone');
  // Every plain object inherits a "constructor", so this key would slip through a lookup in one.
  // The error comes when the returned function is called.
  expect(resolvePlayTone('constructor')).toThrow('no tone');
});

test('the next tone cuts the one before it', async () => {
  const audioContext = new AudioContext();
  onTestFinished(() => audioContext.close());
  const mediaStreamDestination = audioContext.createMediaStreamDestination();
  const tones = new TonalProcessor({ audioContext, mediaStreamDestination, soundDurationInMilliseconds: 30 });
  // Caught at once, since the rejection comes while the test still waits for the second tone.
  const cut = tones.playTone('4').catch((error: unknown) => error);
  await tones.playTone('5');
  expect(await cut).toSatisfy(isCancelError);
});

test('a volume meter reads 0 to 100 and lives on after its end', async () => {
  const meter = resolveVolumeMediaStream(new MediaStream([createSoundTrack()]));
  await expect.poll(meter.getVolume, { timeout: 10_000 }).toBe(100);
  await meter.destroy();
  // A second `destroy` and a late `resume` must both fulfil, and the last reading stays.
  await Promise.all([meter.destroy(), meter.resume()]);
  expect(meter.getVolume()).toBe(100);
});
