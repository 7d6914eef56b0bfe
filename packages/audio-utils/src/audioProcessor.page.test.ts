/*
 * Runs the processor and the mixer in a browser, on real audio contexts. Tones of known frequency
 * go in, and an analyser on the result tells which of them come out, so mute and removal show as
 * frequencies that vanish. Sound and context states are polled because they change in their own
 * time, while the bookkeeping by key is checked at once. Clean-up is registered with
 * `onTestFinished`, so it also runs after a failed assertion.
 */
import { isCancelError } from '@pelora/async';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

import { AudioProcessor, AudioTrackMixer, initAnalyser, resolveVolumeMediaStream, TonalProcessor } from './index';
import { createSoundTrack } from './testing/sounds';

function createProcessor() {
  const processor = new AudioProcessor();
  onTestFinished(async () => {
    await Promise.all([processor.audioContext.close(), processor.mixerAudioContext.close()]);
  });
  return processor;
}

/** Waits for what the browser's audio thread does in its own time. */
const poll = <Value>(read: () => Value) => expect.poll(read, { timeout: 10_000 });

/** Tells which of these frequencies are in the result at the moment. */
function listen(processor: AudioProcessor, frequencies: number[]) {
  const fftSize = 2048;
  const analyser = initAnalyser(new MediaStream([processor.getResult()]), fftSize);
  onTestFinished(() => analyser.destroy());
  const { sampleRate } = processor.audioContext;
  return () => {
    const levels = analyser.getDataArray();
    // A bin is `sampleRate / fftSize` wide: at 48000 Hz, 3000 Hz falls into bin 3000 * 2048 /
    // 48000 = 128, and 770 Hz, at 32.85, is rounded to bin 33.
    return frequencies.filter((frequency) => levels[Math.round((frequency * fftSize) / sampleRate)]! > 180);
  };
}

test('microphone, shared sound and key tones are heard in one track, each muted for itself', async () => {
  const processor = createProcessor();
  const result = processor.getResult();
  // The key 5 sounds as 770 Hz together with 1336 Hz; the lower one is enough to recognise it.
  const heard = listen(processor, [770, 3000, 6000]);
  processor.addTrack('user', createSoundTrack(3000));
  processor.addTrack('share', createSoundTrack(6000));
  let tones: TonalProcessor | undefined;
  // The factory is called before `addProcessor` returns, so `tones` is set on the next line.
  processor.addProcessor((target) => {
    tones = new TonalProcessor({ ...target, soundDurationInMilliseconds: 60_000 });
  });
  // The catch is attached at once, so the rejection that `cancel` causes below becomes a value to
  // check later.
  const tone = tones!.playTone('5').catch((error: unknown) => error);
  await poll(heard).toEqual([770, 3000, 6000]);

  processor.muteTrack('user');
  tones!.cancel();
  await poll(heard).toEqual([6000]);
  expect(await tone).toSatisfy(isCancelError);

  processor.unmuteTrack('user');
  processor.removeTrack('share');
  await poll(heard).toEqual([3000]);
  expect(processor.getResult()).toBe(result);
});

test('the microphone is heard', async () => {
  const processor = createProcessor();
  const { getVolume, destroy } = resolveVolumeMediaStream(new MediaStream([processor.getResult()]));
  onTestFinished(destroy);
  const [microphone] = (await navigator.mediaDevices.getUserMedia({ audio: true })).getAudioTracks();
  processor.addTrack('user', microphone!);
  await poll(getVolume).toBeGreaterThan(5);
  // Stopping has to come before removing, since the track is looked up by its key.
  processor.stopAndRemoveTrack('user');
  expect([microphone!.readyState, processor.isExistTrack('user')]).toEqual(['ended', false]);
});

test('a key keeps its mute, whichever track it has', () => {
  const processor = createProcessor();
  // There is no track yet: the key is only remembered as muted, and `addTrack` applies that to
  // whatever comes.
  processor.muteTrack('user');
  const [first, second] = [createSoundTrack(500), createSoundTrack(600)];
  processor.addTrack('user', first);
  expect(first.enabled).toBe(false);
  processor.addTrack('user', second);
  expect([first.readyState, second.enabled, processor.getTrack('user')]).toEqual(['live', false, second]);
  processor.unmuteTrack('user');
  // Unmuting reaches only the track that the key has now. The replaced one stays disabled, as it
  // was when it left the mix.
  expect([first.enabled, second.enabled]).toEqual([false, true]);
});

test('a track under a second key is refused and stays under the first', async () => {
  const processor = createProcessor();
  const track = createSoundTrack(3000);
  const heard = listen(processor, [3000]);
  processor.addTrack('user', track);
  // The mixer throws before the key is recorded, so `share` holds nothing and removing it below
  // can't take away the source of `user`.
  expect(() => processor.addTrack('share', track)).toThrow(`audio track (id: ${track.id}) has already been added`);
  processor.removeTrack('share');
  await poll(heard).toEqual([3000]);
});

test('the volume of the mix follows the volume of its tracks', async () => {
  const mixer = new AudioTrackMixer();
  onTestFinished(() => mixer.audioContext.close());
  expect(mixer.getMixedTrackVolume()).toBe(0);
  const track = createSoundTrack(1000);
  mixer.addTrack(track);
  const volume = () => mixer.getMixedTrackVolume();
  await poll(volume).toBeGreaterThanOrEqual(98);
  // Half the gain halves the peak: 128 steps from the middle become 64, which reads as 50. The
  // bounds leave room for rounding and for where the samples fall on the wave.
  mixer.setTrackVolume(track, 50);
  await poll(volume).toBeLessThanOrEqual(51);
  expect(volume()).toBeGreaterThanOrEqual(48);
  mixer.removeTrack(track);
  await poll(volume).toBe(0);
  expect(mixer.muteTrack(track)).toBe(false);
});

test('sound that was suspended on purpose is not woken by a click, and goes on in the same track', async () => {
  const processor = createProcessor();
  const states = () => [processor.audioContext.state, processor.mixerAudioContext.state];
  const heard = listen(processor, [3000]);
  processor.addTrack('user', createSoundTrack(3000));
  await poll(states).toEqual(['running', 'running']);
  processor.suspend();
  await poll(states).toEqual(['suspended', 'suspended']);
  // Watched only once both contexts have come to rest, so a call could come only from the click.
  const resume = vi.spyOn(processor.mixerAudioContext, 'resume');
  await userEvent.click(document.body);
  expect(resume).not.toHaveBeenCalled();

  processor.resume();
  await poll(states).toEqual(['running', 'running']);
  // `heard` still listens to the track taken before the suspension, which shows that the result
  // was not replaced.
  await poll(heard).toEqual([3000]);
});

test('suspended sound goes on with the next click, also after a key that the browser does not count', async () => {
  const processor = createProcessor();
  await poll(() => [processor.audioContext.state, processor.mixerAudioContext.state]).toEqual(['running', 'running']);
  // Suspends the contexts behind the processor's back. It still wants them to run, and therefore
  // listens for a click or a key, which it would not do after its own `suspend`.
  await Promise.all([processor.audioContext.suspend(), processor.mixerAudioContext.suspend()]);
  expect([processor.isSuspended, processor.isSuspendedMixer]).toEqual([true, true]);
  // The first `resume` of each context stays pending, as when the browser doesn't accept the key;
  // later calls reach the real method.
  const refused = [processor.audioContext, processor.mixerAudioContext].map((context) =>
    vi.spyOn(context, 'resume').mockReturnValueOnce(new Promise(() => {})),
  );
  await userEvent.keyboard('{Escape}');
  expect(refused.map((resume) => resume.mock.calls.length)).toEqual([1, 1]);
  // Works only because the listeners stay in place until both contexts run, instead of going after
  // the first key.
  await userEvent.click(document.body);
  await poll(() => [processor.isSuspended, processor.isSuspendedMixer]).toEqual([false, false]);
});

test('sound whose output has failed goes on by itself, unless it was suspended meanwhile', async () => {
  const processor = createProcessor();
  const contexts = [processor.audioContext, processor.mixerAudioContext] as const;
  const states = () => contexts.map(({ state }) => state);
  await poll(states).toEqual(['running', 'running']);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  // Imitates a failed output: the context stands still and reports an error.
  const fail = async (context: AudioContext) => {
    await context.suspend();
    context.dispatchEvent(new Event('error'));
  };

  await fail(contexts[1]);
  const resumeOther = vi.spyOn(contexts[0], 'resume');
  vi.advanceTimersByTime(3000);
  await poll(states).toEqual(['running', 'running']);
  // The pause belongs to the context that failed; the other one is left alone.
  expect(resumeOther).not.toHaveBeenCalled();

  await fail(contexts[0]);
  // Whether the sound should run is asked when the pause is over, not when the error comes, so
  // this suspension still counts.
  processor.suspend();
  vi.advanceTimersByTime(3000);
  expect(resumeOther).not.toHaveBeenCalled();
});
