/*
 * Tests `useFreshPlayer` on a real `video` element with faked intervals.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { mount } from '@pelora/clients-ui/testing';

import { useFreshPlayer } from './useFreshPlayer';

function Viewer() {
  const { containerRef, generation } = useFreshPlayer(true);
  return (
    <div ref={containerRef}>
      <video key={generation} />
    </div>
  );
}

test('a player that can decode no more is replaced, but not one that only waits for its picture', async () => {
  // Only intervals are faked, so that `expect.poll` can still wait in real time.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { container } = mount(<Viewer />);
  const findVideo = () => container.querySelector('video')!;
  const player = findVideo();
  // Two rounds pass with the time standing still but no error, which must replace nothing.
  vi.advanceTimersByTime(20_000);
  const failure = new Promise((resolve) => player.addEventListener('error', resolve));
  player.src = 'data:video/mp4,';
  await failure;
  // The error alone changes nothing until the next round finds it.
  expect(findVideo()).toBe(player);
  vi.advanceTimersByTime(10_000);
  await expect.poll(findVideo).not.toBe(player);
});
