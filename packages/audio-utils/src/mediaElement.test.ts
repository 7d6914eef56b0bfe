/*
 * Checks output choice, volume changes and the reload after a failure against hand-made elements,
 * so no sound device is needed. Plain objects serve the first two, since those functions only read
 * and write a few members. The reload needs events and a playing state, which LiveElement imitates
 * while fake timers skip the pause.
 */
import { expect, onTestFinished, test, vi } from 'vitest';

import { applySinkId, reloadAfterFailure, setMediaElementVolume } from './index';

/**
 * Without `setSinkId` the object acts like a browser that can't choose an output.
 */
function createElement(sinkId: string, setSinkId?: () => Promise<void>) {
  return { sinkId, setSinkId } as Partial<HTMLMediaElement> as HTMLMediaElement;
}

// An empty `sinkId` already means the default output, so "default" causes no call there, but it
// does after "headphones". An empty or undefined wish changes nothing.
test.each([
  { current: '', wanted: 'default', isSet: false },
  { current: '', wanted: 'headphones', isSet: true },
  { current: 'headphones', wanted: 'headphones', isSet: false },
  { current: 'headphones', wanted: 'default', isSet: true },
  { current: 'headphones', wanted: '', isSet: false },
  { current: 'headphones', wanted: undefined, isSet: false },
])('an element at "$current" that shall play at "$wanted"', async ({ current, wanted, isSet }) => {
  const setSinkId = vi.fn(() => Promise.resolve());
  await applySinkId(createElement(current, setSinkId), wanted, () => {});
  // Comparing the whole call list checks the number of calls and the argument at once.
  expect(setSinkId.mock.calls).toEqual(isSet ? [[wanted]] : []);
});

test('only strict mode fails when the device cannot be chosen', async () => {
  const unplugged = new Error('unplugged');
  const failing = createElement('', () => Promise.reject(unplugged));
  const unable = createElement('');
  // A bare debug function as options means not strict, so these two calls pass by merely
  // fulfilling.
  await applySinkId(failing, 'headphones', () => {});
  await applySinkId(unable, 'headphones', () => {});
  const strict = { debug: () => {}, strict: true };
  await expect(applySinkId(failing, 'headphones', strict)).rejects.toBe(unplugged);
  await expect(applySinkId(unable, 'headphones', strict)).rejects.toMatchObject({
    name: 'NotSupportedError',
    message: 'Audio output selection is not supported',
  });
});

test('a volume is written only when it changes', () => {
  const written: number[] = [];
  // Reads back the last value written, or 1 before any. Of 1, undefined, 0.5, 0.5, 1 only the
  // first 0.5 and the last 1 differ from the current volume.
  const element = {
    get volume() {
      return written.at(-1) ?? 1;
    },
    set volume(volume) {
      written.push(volume);
    },
  } as HTMLMediaElement;
  for (const volume of [1, undefined, 0.5, 0.5, 1]) setMediaElementVolume(element, volume, () => {});
  expect(written).toEqual([0.5, 1]);
});

/** As browsers do: a stream that begins on an output that has gone takes no other one. */
class LiveElement extends EventTarget {
  /**
   * Must be truthy, or the reload returns before it does anything.
   */
  srcObject = {};
  sinkId = 'headphones';
  playsOn: string | undefined;

  constructor(
    private readonly outputs: string[],
    private readonly onLoad: () => void,
  ) {
    super();
  }

  load() {
    this.playsOn = this.outputs.find((output) => output === this.sinkId);
    // Runs once the reload has begun to apply the old choice, so its loop must notice the new one
    // and go round again.
    queueMicrotask(this.onLoad);
  }

  async setSinkId(sinkId: string) {
    if (!this.outputs.includes(sinkId)) throw new DOMException('No such output', 'NotFoundError');
    // A stream that began on a missing output has no `playsOn`, and choosing another output
    // doesn't revive it.
    if (this.playsOn) this.playsOn = sinkId;
    this.sinkId = sinkId;
  }
}

test.each([
  { outputs: ['default', 'headphones'], chosen: 'headphones', playsOn: 'headphones' },
  { outputs: ['default'], chosen: 'headphones', playsOn: 'default' },
  { outputs: ['default', 'headphones', 'speakers'], chosen: 'speakers', playsOn: 'speakers' },
])(
  'with $outputs left, and "$chosen" chosen meanwhile, a live stream plays on at "$playsOn" after a failure',
  async ({ outputs, chosen, playsOn }) => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    let wanted = 'headphones';
    const element = new LiveElement(outputs, () => (wanted = chosen));
    onTestFinished(
      reloadAfterFailure(
        element as unknown as HTMLMediaElement,
        () => wanted,
        () => {},
      ),
    );
    element.dispatchEvent(new Event('error'));
    // Has to outlast the pause before the reload. The async variant also lets the promises in
    // between settle.
    await vi.advanceTimersByTimeAsync(3000);
    expect(element.playsOn).toBe(playsOn);
  },
);
