/*
 * Stages a screen share in one client and measures what arrives in another. `asPresenter` wraps
 * the page's `getDisplayMedia` and keeps a handle on the `captures` object, through which the test
 * sets the next answer and reads requests and tracks. It has to run before the page asks for a
 * screen, since earlier requests go unnoticed. `seesColour` and `measureTone` sample the media
 * elements of the person they are given.
 */
import { expect } from 'vitest';

import type { Person } from './people';

type Picture = 'remoteMediaStream' | 'remoteContentMediaStream';
type Captures = { tracks: MediaStreamTrack[]; requests: DisplayMediaStreamOptions[]; next?: 'cancel' | 'magenta' };

const PATIENCE = { timeout: 60_000 };

/** Notes what the page asks of the browser's picker. Unless `next` says otherwise, the invented screen comes. */
function watchPicker(): void {
  const { mediaDevices } = navigator;
  const pick = mediaDevices.getDisplayMedia.bind(mediaDevices);
  const captures: Captures = { tracks: [], requests: [] };
  Object.assign(globalThis, { captures });
  // The invented screen looks just like the invented camera.
  const paintScreen = () => {
    const canvas = document.createElement('canvas');
    const pen = Object.assign(canvas.getContext('2d')!, { fillStyle: 'magenta' });
    // A canvas stream gets a new frame only when the canvas is painted, so one fill would not keep
    // the picture coming.
    setInterval(() => pen.fillRect(0, 0, canvas.width, canvas.height), 100);
    return canvas.captureStream();
  };
  mediaDevices.getDisplayMedia = async (options = {}) => {
    const { next } = captures;
    // An answer counts for one request. It is cleared before the throw, so the request after a
    // cancelled one gets the invented screen again.
    captures.next = undefined;
    captures.requests.push(options);
    if (next === 'cancel') throw new DOMException('Permission denied by user', 'NotAllowedError');
    const stream = next === 'magenta' ? paintScreen() : await pick(options);
    captures.tracks.push(...stream.getTracks());
    return stream;
  };
}

/** Somebody who shares. */
export async function asPresenter(person: Pick<Person, 'page' | 'press' | 'button'>) {
  const { page } = person;
  await page.evaluate(watchPicker);
  // A handle refers to the live object, where a plain `evaluate` would return a copy. It dies when
  // the page navigates.
  const captures = await page.evaluateHandle(() => (globalThis as unknown as { captures: Captures }).captures);
  const dialog = page.getByRole('dialog', { name: 'Screen sharing' });
  const choose = async (tile: string) => {
    await person.press('Screen sharing');
    await dialog.getByRole('radio', { name: tile }).check();
  };
  const confirm = async () => {
    await person.press('Share');
    await dialog.waitFor({ state: 'detached' });
    await person.button('Stop screen sharing').waitFor();
  };
  return {
    dialog,
    choose,
    confirm,
    shares: (tile = 'Entire screen') => choose(tile).then(confirm),
    answersPickerWith: (next: Captures['next']) => captures.evaluate((all, answer) => void (all.next = answer), next),
    listRequests: () => captures.evaluate(({ requests }) => requests),
    losesSource: () => captures.evaluate(({ tracks }) => tracks.at(-1)!.stop()),
    async capturesNothing() {
      // This is also zero before anything was captured, so wait for the share first.
      const countLive = () => captures.evaluate(({ tracks }) => tracks.filter((it) => it.readyState === 'live').length);
      await expect.poll(countLive, PATIENCE).toBe(0);
    },
  };
}

export async function seesColour(person: Person, picture: Picture, colour: 'magenta' | 'blue', isThere = true) {
  const look = (video: HTMLVideoElement, red: number) => {
    const pen = new OffscreenCanvas(32, 18).getContext('2d')!;
    pen.drawImage(video, 0, 0, 32, 18);
    const { data } = pen.getImageData(0, 0, 32, 18);
    // Only red bytes pass `at % 4`, so each match is one of 576 pixels. For magenta, (230, 40,
    // 220) is about 59 away and counts.
    const matches = data.filter(
      (r, at) => at % 4 === 0 && Math.hypot(r - red, data[at + 1]!, data[at + 2]! - 255) < 80,
    );
    return matches.length > 30;
  };
  const video = person.page.getByTestId(picture);
  // With `isThere` false, a video without a frame yet passes too.
  await expect.poll(() => video.evaluate(look, colour === 'blue' ? 0 : 255), PATIENCE).toBe(isThere);
}

/** How loud, in dB, the call carries a steady tone of that pitch. The beeps of the invented microphone don't count. */
export function measureTone(person: Person, hertz: number): Promise<number> {
  return person.page.evaluate(async (pitch) => {
    const context = new AudioContext();
    const analyser = new AnalyserNode(context, { fftSize: 2048, smoothingTimeConstant: 0 });
    for (const { srcObject, muted } of document.querySelectorAll<HTMLMediaElement>('audio, video'))
      if (!muted && srcObject instanceof MediaStream && srcObject.getAudioTracks().length > 0)
        context.createMediaStreamSource(srcObject).connect(analyser);
    const spectrum = new Float32Array(analyser.frequencyBinCount);
    const levels: number[] = [];
    while (levels.length < 15) {
      await new Promise((resolve) => setTimeout(resolve, 50));
      analyser.getFloatFrequencyData(spectrum);
      // At 48000 Hz, a pitch of 1000 gives 42.67, so bin 43. Silence reads as -Infinity, and the
      // floor keeps the subtraction in the sort from giving NaN.
      levels.push(Math.max(-200, spectrum[Math.round((pitch * analyser.fftSize) / context.sampleRate)]!));
    }
    await context.close();
    // The median of 15: a beep in up to seven readings cannot lift it.
    return levels.toSorted((a, b) => a - b)[7]!;
  }, hertz);
}
