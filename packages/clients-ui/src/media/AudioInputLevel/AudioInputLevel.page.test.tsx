/*
 * Feeds the level bar a generated tone in place of a microphone, then a silent track, and waits
 * for its width to rise above zero and fall back.
 */
import { expect, onTestFinished, test } from 'vitest';

import { mount } from '../../testing';
import { AudioInputLevel } from './AudioInputLevel';

function createTrack(isSounding: boolean): MediaStreamTrack {
  const context = new AudioContext();
  onTestFinished(() => context.close());
  const destination = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context, { frequency: 1000 });
  // Without this the track still exists but carries silence.
  if (isSounding) tone.connect(destination);
  tone.start();
  return destination.stream.getAudioTracks()[0]!;
}

test('the bar follows the microphone that it is given', async () => {
  const { container, update } = mount(<AudioInputLevel audioTrack={createTrack(true)} />);
  const level = container.querySelector('.audio-input-level__level')!;
  await expect.poll(() => level.getBoundingClientRect().width).toBeGreaterThan(0);
  // Swaps the track on the mounted component, so the bar has to let go of the first one.
  update(<AudioInputLevel audioTrack={createTrack(false)} />);
  await expect.poll(() => level.getBoundingClientRect().width).toBe(0);
});
