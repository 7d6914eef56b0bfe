/*
 * Runs the media components in a real browser, since they depend on media events, streams and
 * focusable buttons. Streams come from a drawn canvas, while the floating window is replaced by
 * mocks that record what was asked of it. The tests cover what happens to a stream over updates
 * and unmounting, recovery after an error, which of several videos the browser floats, and the
 * user's own way in and out of the floating window.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { MediaElement } from './MediaElement';
import { MediaPictureInPicture, type MediaPictureInPictureProps } from './MediaPictureInPicture';
import { createTestPicture } from './testPicture';

test('a video keeps its stream until it leaves the page', () => {
  const [first, second] = [createTestPicture(), createTestPicture()];
  const { container, update, unmount } = mount(<MediaElement mediaStream={first} muted />);
  const video = container.querySelector('video')!;
  // An update without a stream must not clear the element; only a different stream or unmounting
  // changes `srcObject`.
  update(<MediaElement muted />);
  expect(video.srcObject).toBe(first);
  update(<MediaElement mediaStream={second} muted />);
  expect(video.srcObject).toBe(second);
  unmount();
  expect(video.srcObject).toBeNull();
});

test('a live stream plays on after the sound output has failed', async () => {
  // Just these two timers are faked. The canvas is redrawn by a real `setInterval`, without which
  // no new pictures would arrive.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { container } = mount(<MediaElement mediaStream={createTestPicture()} muted />);
  const video = container.querySelector('video')!;
  const waitFor = (type: string) => new Promise((resolve) => video.addEventListener(type, resolve, { once: true }));
  await waitFor('playing');
  // Listening starts before the call that causes the event, so the event can't be missed.
  const stopped = waitFor('pause');
  video.pause();
  await stopped;
  video.dispatchEvent(new Event('error'));
  const playing = waitFor('playing');
  // Moves the faked clock forward instead of waiting three real seconds for the recovery.
  vi.advanceTimersByTime(3000);
  await playing;
});

test('the browser floats the video that was offered last and is still there', async () => {
  let enter: (() => void) | null = null;
  // Keeps the handler installed last, as the browser would; null means that no video is on offer.
  vi.spyOn(navigator.mediaSession, 'setActionHandler').mockImplementation((_action, handler) => {
    enter = handler as (() => void) | null;
  });
  const asked: string[] = [];
  // A `function` rather than an arrow, because `this` tells which video was asked.
  vi.spyOn(HTMLVideoElement.prototype, 'requestPictureInPicture').mockImplementation(function request(
    this: HTMLVideoElement,
  ) {
    asked.push(this.dataset.testid!);
    return Promise.resolve({} as PictureInPictureWindow);
  });
  const show = (...names: string[]) =>
    names.map((name) => <MediaElement key={name} testid={name} isAutoPictureInPictureEnabled />);

  // Offers are made in the order a, b, c, so c is asked first. Taking back a changes nothing and c
  // is asked again; taking back c reinstalls the handler of b; taking back b leaves null.
  const { update } = mount(show('a', 'b', 'c'));
  enter!();
  update(show('b', 'c'));
  enter!();
  update(show('b'));
  enter!();
  update(show());
  expect([asked, enter]).toEqual([['c', 'c', 'b'], null]);
});

test('the user floats a video and brings it back', async () => {
  let closeWindow = () => {};
  const activate = vi.fn<MediaPictureInPictureProps['activate']>(async (_video, onInactive) => {
    closeWindow = onInactive;
    return { close: async () => onInactive(), removeListenerClose: () => {} };
  });
  const errorHandle = vi.fn();
  mount(
    <MediaPictureInPicture
      isEnabledPip
      activate={activate}
      errorHandle={errorHandle}
      renderPIP={({ active, onClick }) => (
        <button type="button" onClick={onClick}>
          {active ? 'Exit' : 'Enter'}
        </button>
      )}
      pipMessage="Floating"
    />,
  );
  const enter = page.getByRole('button', { name: 'Enter' });
  const message = page.getByText('Floating');

  const button = enter.element() as HTMLElement;
  button.click();
  // The second click arrives before `activate` has settled and is dropped by the busy flag, hence
  // the single call expected below.
  button.click(); // while the window opens
  await expect.element(message).toBeVisible();
  expect(activate).toHaveBeenCalledOnce();
  await page.getByRole('button', { name: 'Exit' }).click();
  await expect.element(message).not.toBeInTheDocument();

  await enter.click();
  await expect.element(message).toBeVisible();
  // Closes the window from outside, without the button; `onInactive` alone has to bring the video
  // back.
  closeWindow();
  await expect.element(message).not.toBeInTheDocument();

  // When opening fails, the error is reported and the state stays inactive, so the button still
  // reads Enter.
  activate.mockRejectedValueOnce(new Error('refused'));
  await enter.click();
  await expect.poll(() => errorHandle).toHaveBeenCalledWith('error', new Error('refused'));
  await expect.element(enter).toBeVisible();
});
