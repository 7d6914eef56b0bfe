/*
 * Feeds a 100 Hz tone from an oscillator through a media stream into Visualizer, and reads the
 * heights that it writes to the bars.
 */
import { expect, onTestFinished, test } from 'vitest';

import { mount } from '../../testing';
import { Visualizer } from './Visualizer';

test('the middle bars follow the lowest tones', async () => {
  const context = new AudioContext();
  onTestFinished(() => context.close());
  const destination = context.createMediaStreamDestination();
  const tone = new OscillatorNode(context, { frequency: 100 });
  tone.connect(destination);
  tone.start();

  const { container } = mount(<Visualizer audioTrack={destination.stream.getAudioTracks()[0]} />);
  const bars = [...container.querySelectorAll<HTMLElement>('.visualizer__track')];
  // A resting bar has an empty height, which counts as 0 here.
  const heightOf = (bar: number) => Number.parseFloat(bars[bar]!.style.height || '0');
  await expect.poll(() => heightOf(31)).toBeGreaterThan(50);
  // Both bars show frequency 0, at 32 - 1 - 0 and at 32 + 0.
  expect(heightOf(32)).toBe(heightOf(31));
  await expect.poll(() => heightOf(0) + heightOf(63)).toBe(0);
});
