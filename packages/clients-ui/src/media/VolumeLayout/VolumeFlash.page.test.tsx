/*
 * Drives the flash by new volumes and holds its animation still, so that the test and not the
 * clock decides when it ends.
 */
import { expect, test } from 'vitest';

import { mount } from '../../testing';
import { VolumeFlash } from './VolumeFlash';

test('only a change shows the volume, and the next one begins anew', async () => {
  const { container, update } = mount(<VolumeFlash volume={50} />);
  const layout = container.querySelector<HTMLElement>('.volume-layout')!;
  expect(getComputedStyle(layout).opacity).toBe('0');

  const flash = (volume: number) => {
    update(<VolumeFlash volume={volume} />);
    const animation = layout.querySelector('.volume-layout__icon')!.getAnimations()[0]!;
    animation.pause();
    return animation;
  };
  const first = flash(40);
  const second = flash(30);
  // The cleanup of the previous effect has cancelled it, which makes its state idle.
  expect(first.playState).toBe('idle');
  // The end of the first is told a frame later, and must not hide the second.
  await new Promise(requestAnimationFrame);
  await new Promise(requestAnimationFrame);
  expect(layout.style.opacity).toBe('1');
  // Jumps to the end, whose event hides the layout.
  second.finish();
  await expect.poll(() => layout.style.opacity).toBe('0');
});
