/*
 * Runs the player in a browser on a local stream, inside a small owner that holds the playing and
 * live states and feeds the callbacks back as props. The tests cover start, end and unmounting, a
 * media failure, seeking by key and a missing playlist. One mounts the slider alone, to choose the
 * live edge freely.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { mount } from '../../testing';
import { HlsVideoPlayer, type HlsVideoPlayerProps } from './HlsVideoPlayer';
import { LivePlaybackSlider } from './LivePlaybackSlider';

const stream = new URL('./testStream/stream.m3u8', import.meta.url).href;

/** An owner that follows the player, as a screen does. */
function Viewer(props: Partial<HlsVideoPlayerProps>) {
  // The props are spread last, so a spy given by a test replaces the handler here, and the state
  // no longer follows that event.
  const [isPlaying, setIsPlaying] = useState(true);
  const [isOnAir, setIsOnAir] = useState(true);
  return (
    <div style={{ width: 480, height: 320 }}>
      <button type="button" aria-pressed={isOnAir} onClick={() => setIsOnAir(true)}>
        Live
      </button>
      <HlsVideoPlayer
        src={stream}
        isMuted
        isPlaying={isPlaying}
        isOnAir={isOnAir}
        onPlay={() => setIsPlaying(true)}
        onPause={() => setIsPlaying(false)}
        onWatchLive={() => setIsOnAir(true)}
        onPlayBack={() => setIsOnAir(false)}
        {...props}
      />
    </div>
  );
}

test('a stream plays, and its player ends with the screen', async () => {
  const onManifestParsed = vi.fn();
  const onPlay = vi.fn();
  const onPause = vi.fn();
  const callbacks = { onManifestParsed, onPlay, onPause };
  const { container, unmount } = mount(<Viewer {...callbacks} />);
  const video = container.querySelector('video')!;
  await expect.poll(() => onPlay).toHaveBeenCalled();
  expect(onManifestParsed).toHaveBeenCalledWith([expect.objectContaining({ height: 90 })]);
  expect(video.src).toMatch(/^blob:/);
  await expect.element(page.getByRole('progressbar')).not.toBeInTheDocument();
  // Reaching the end makes the browser pause the video with `ended` set, which arrives as `true`.
  video.currentTime = video.duration;
  await expect.poll(() => onPause).toHaveBeenCalledWith(true);
  unmount();
  expect(video.getAttribute('src')).toBeNull();
});

test('a stream that the browser had to give up plays on once it is loaded anew', async () => {
  const { container } = mount(<Viewer />);
  const video = container.querySelector('video')!;
  const waitFor = (type: string) => new Promise((resolve) => video.addEventListener(type, resolve, { once: true }));
  await waitFor('playing');
  // With an error present the player keeps the pause from its owner, so `isPlaying` stays true.
  const failure = vi.spyOn(video, 'error', 'get').mockReturnValue({} as MediaError);
  const paused = waitFor('pause');
  video.pause();
  // The pause event comes later than the call, so the faked error has to last until it has been
  // handled.
  await paused;
  failure.mockRestore();
  const playing = waitFor('playing');
  // Loading the address again forgets the duration and then sets it anew, and that change makes
  // the player call `play`.
  const address = video.src;
  video.src = '';
  video.src = address;
  await playing;
});

test('the arrow keys lead back from the live edge, and the live button to it', async () => {
  const { container } = mount(<Viewer isPlaying={false} />);
  const video = container.querySelector('video')!;
  const slider = page.getByRole('slider');
  // Waiting for the maximum ensures that the duration is known before a key is pressed.
  await expect.element(slider).toHaveAttribute('aria-valuemax', '1000000');
  slider.element().focus();
  await userEvent.keyboard('{Home}');
  await expect.element(page.getByRole('button', { name: 'Live' })).toHaveAttribute('aria-pressed', 'false');
  // The text tells the distance to the live edge, not the position: at 0 it is the whole second up
  // to the edge.
  await expect.element(slider).toHaveAttribute('aria-valuetext', '-00:01');
  expect(video.currentTime).toBe(0);
  await page.getByRole('button', { name: 'Live' }).click();
  await expect.poll(() => video.currentTime).toBeGreaterThanOrEqual(1);
});

test('an arrow key leads further back than what still counts as live, wherever the edge is', async () => {
  const videoEl = document.createElement('video');
  const onPlayBack = vi.fn();
  const onWatchLive = vi.fn();
  mount(
    <LivePlaybackSlider
      isOnAir
      isPlaying
      durationWithLatency={603}
      targetLatency={3}
      videoEl={videoEl}
      onPlayBack={onPlayBack}
      onWatchLive={onWatchLive}
    />,
  );
  page.getByRole('slider').element().focus();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.poll(() => onPlayBack).toHaveBeenCalledOnce();
  // The key step is the latency of 3 plus a margin of 2, so 603 becomes 598. Being 5 behind
  // exceeds 3, so the slider does not switch back to live.
  expect(videoEl.currentTime).toBe(598);
  expect(onWatchLive).toHaveBeenCalledOnce(); // at the start
});

test('a stream that is gone is reported, and another one takes its place', async () => {
  const onErrorHandler = vi.fn();
  const { container, update } = mount(
    <Viewer src={new URL('/gone.m3u8', stream).href} onErrorHandler={onErrorHandler} />,
  );
  await expect
    .poll(() => onErrorHandler)
    .toHaveBeenCalledWith(expect.objectContaining({ fatal: true, details: expect.any(String) }));
  expect(container.querySelector('.circular-progress--active')).not.toBeNull();
  // Without the broken address the owner falls back to the local stream, while the same player
  // stays mounted.
  update(<Viewer onErrorHandler={onErrorHandler} />);
  await expect.poll(() => container.querySelector('.circular-progress--active')).toBeNull();
});
