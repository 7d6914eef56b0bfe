/*
 * Runs `updatePictureInPicture` in a real browser, on videos fed from a canvas. Tests float the
 * video under a session name, then bring the window back with a null target or leave the floating
 * window as a user would. They check three things: which element floats, which marks are left on
 * the video, and whether the shell was asked to show its window. The answer matters too: true ends
 * the matter for that session, false allows another try.
 */
import { inertShellApi } from '@pelora/shell-bridge';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';

import { updatePictureInPicture } from './updatePictureInPicture';

/** As the shell runs it: of the function, only its text reaches the page. */
// oxlint-disable-next-line typescript/no-implied-eval -- this is how it runs
const run = new Function(
  `return (${updatePictureInPicture.toString()})(...arguments)`,
) as typeof updatePictureInPicture;

const sendShowWindow = vi.fn();
let video: HTMLVideoElement;

async function addVideo(testId: string) {
  const canvas = document.createElement('canvas');
  // Something has to be drawn so that the stream has a frame to play.
  canvas.getContext('2d')?.fillRect(0, 0, 10, 10);
  const element = document.createElement('video');
  element.dataset.testid = testId;
  element.srcObject = canvas.captureStream();
  document.body.append(element);
  // The function wants a video whose metadata has loaded, and tells a dismissal by whether the
  // video is paused.
  await element.play();
  return element;
}

/**
 * The same two values by which the function finds its video: the `data-testid` attribute and the
 * id of the stream.
 */
const targetOf = ({ dataset, srcObject }: HTMLVideoElement) => ({
  testId: dataset.testid ?? '',
  streamId: (srcObject as MediaStream).id,
});

/** The window is in the background, for the nth time. */
async function float(session: string, element = video) {
  await userEvent.click(document.body); // the shell runs it as a gesture of the user
  return run(targetOf(element), 'shell', session);
}
const bringWindowBack = (session: string) => run(null, 'shell', session);
/**
 * Covers the owner, session, stream and closing marks, which share this prefix. The dismissed mark
 * stands on the root element instead.
 */
const marksOf = (element: Element) => element.getAttributeNames().filter((name) => name.startsWith('data-shell'));

/** The floating window is closed by its own buttons. */
async function leave() {
  // Listens before leaving, so the event cannot be missed. The function's own listener was added
  // earlier and has therefore run by the time this resolves.
  const left = new Promise((resolve) => {
    video.addEventListener('leavepictureinpicture', resolve, { once: true });
  });
  await document.exitPictureInPicture();
  await left;
}

beforeEach(async () => {
  globalThis.shellApi = { ...inertShellApi, sendShowWindow };
  sendShowWindow.mockClear();
  video = await addVideo('speaker');
});
afterEach(async () => {
  if (document.pictureInPictureElement) await document.exitPictureInPicture();
  // Emptying the body does not touch the root element. A mark left here would keep the next test's
  // video from floating, as the tests reuse session "1".
  document.documentElement.removeAttribute('data-shell-auto-picture-in-picture-dismissed');
  document.body.replaceChildren();
  globalThis.shellApi = undefined;
});

test('the video floats until the window comes back, which is no wish of the user', async () => {
  expect(await float('1')).toBe(true);
  expect(document.pictureInPictureElement).toBe(video);
  await bringWindowBack('1');
  expect([document.pictureInPictureElement, marksOf(video)]).toEqual([null, []]);
  // While the function closes the window itself, its closing mark tells the leave handler that
  // this was not the user.
  expect(sendShowWindow).not.toHaveBeenCalled();
  expect(await float('2')).toBe(true);
  expect(document.pictureInPictureElement).toBe(video);
});

test('another target takes the place of the first', async () => {
  const other = await addVideo('lecturer');
  await float('1');
  // One run does both: it closes the first video, whose leave handler removes the marks, and then
  // opens the other.
  expect(await float('1', other)).toBe(true);
  expect([document.pictureInPictureElement, marksOf(video)]).toEqual([other, []]);
});

test('a floating window that the user opened stays', async () => {
  await userEvent.click(document.body);
  await video.requestPictureInPicture();
  // The floating element bears no owner mark, so the run answers true at once and does not look
  // for its own target.
  expect(await float('1', await addVideo('lecturer'))).toBe(true);
  await bringWindowBack('1');
  expect([document.pictureInPictureElement, marksOf(video)]).toEqual([video, []]);
});

test('one that the user dismissed stays away until the window has been back', async () => {
  await float('1');
  // Paused at the moment of leaving is what counts as dismissed.
  video.pause();
  await leave();
  // Session "1" is now on record as dismissed: true, although nothing floats.
  expect([await float('1'), document.pictureInPictureElement]).toEqual([true, null]);
  expect(sendShowWindow).not.toHaveBeenCalled();
  await video.play();
  // "2" differs from the recorded "1", so the video may float again.
  await float('2');
  expect(document.pictureInPictureElement).toBe(video);
});

test('left while it plays, it leads back to the client', async () => {
  await float('1');
  await leave();
  // Still playing when left, so the handler asks for the window instead of recording a dismissal.
  expect(sendShowWindow.mock.calls).toEqual([[{ isByUser: true }]]);
  expect(marksOf(video)).toEqual([]);
});

test.each<[string, (element: HTMLVideoElement) => void]>([
  [
    'whose stream has ended',
    ({ srcObject }) => (srcObject as MediaStream).getTracks().forEach((track) => track.stop()),
  ],
  ['that may not float', (element) => void (element.disablePictureInPicture = true)],
  ['that has left the page', (element) => element.remove()],
])('a video %s does not float', async (_name, spoil) => {
  spoil(video);
  // False rather than an error, so that the caller may try again later.
  expect([await float('1'), document.pictureInPictureElement, marksOf(video)]).toEqual([false, null, []]);
});

test('what the browser refuses leaves no marks', async () => {
  // An own property hides the browser's method on this one element.
  video.requestPictureInPicture = () => Promise.reject(new Error('refused'));
  await expect(float('1')).rejects.toThrow('refused');
  // The marks are set before the request, so a refusal has to take them off again.
  expect(marksOf(video)).toEqual([]);
});
