/*
 * Sends key presses to a real window at made-up times and checks which of them get through after
 * the window has come up by itself. The shell is a stub that keeps the page's listeners, so a test
 * can speak for the shell by calling one. One watcher and one `api` serve the whole file, so what
 * a test leaves behind has to be ended before the next.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { watchForStrayKeys } from './ignoreStrayKeys';
import { resolveShellApi } from './resolveShellApi';

/** What the shell says to the page. */
const listeners = new Map<string, (value: unknown) => void>();
const api = resolveShellApi(
  {
    startData: undefined,
    send() {},
    request: () => Promise.resolve(),
    on: (channel, listener) => {
      listeners.set(channel, listener);
      return () => {};
    },
  },
  'Linux',
);
watchForStrayKeys();
const comeByItself = () => api.sendShowWindow();

const at = (time: number) => vi.spyOn(performance, 'now').mockReturnValue(time);

function happen(event: Event, time: number): boolean {
  // The clock and the event's own time stamp must agree, whichever of them the code under test
  // reads.
  at(time);
  Object.defineProperty(event, 'timeStamp', { value: time });
  return window.dispatchEvent(event);
}

type Key = [key: string, time: number, repeat?: boolean];

// The page's shortcuts note each press here, and act on the release.
let hasHeard = false;
// Added after `watchForStrayKeys` has run, so a capturing listener which that put on the window
// comes first and can stop the event before it gets here.
window.addEventListener('keydown', () => (hasHeard = true), true);

/** Whether the page or the browser takes it. */
function press([key, time, repeat = false]: Key): boolean {
  hasHeard = false;
  // `dispatchEvent` gives false once the default is prevented. A press is thus ignored only if it
  // is both cancelled for the browser and kept from the page.
  return happen(new KeyboardEvent('keydown', { key, repeat, cancelable: true }), time) || hasHeard;
}

beforeEach(() => {
  vi.spyOn(document, 'hasFocus').mockReturnValue(false);
  at(0);
});
afterEach(() => {
  // A click ends any wait that the test has left open in the shared watcher.
  window.dispatchEvent(new PointerEvent('pointerdown'));
  vi.restoreAllMocks();
});

// The page comes at 0. With nothing typed, Enter is ignored at 600 and taken at 1000. A figure
// starts the second anew, but Enter does not: after `3` at 500, Enter at 1400 is ignored, and
// Enter at 1500 is taken although another came just before. A held Enter stays ignored even at
// 1200, until it is pressed afresh at 1300.
test.each<[what: string, keys: Key[], taken: string]>([
  [
    'figures that somebody types on',
    [
      ['3', 100],
      ['Enter', 900],
      ['1', 1050],
      ['Enter', 2000],
      ['5', 2040],
    ],
    '',
  ],
  [
    'Enter, by whoever has typed nothing',
    [
      ['Enter', 600],
      ['Enter', 1000],
    ],
    'Enter',
  ],
  [
    'Enter, a second after the last figure',
    [
      ['3', 500],
      ['Enter', 1400],
      ['Enter', 1500],
      ['1', 1510],
    ],
    'Enter 1',
  ],
  [
    'Enter that is held since then',
    [
      ['Enter', 900],
      ['Enter', 1200, true],
      ['Enter', 1300],
    ],
    'Enter',
  ],
])('a page that comes by itself takes of %s', (_, keys, taken) => {
  comeByItself();
  expect(keys.filter(press).map(([key]) => key)).toEqual(taken.split(' ').filter(Boolean));
});

test('it waits anew when its window gets the focus late or comes once more, until a click', () => {
  comeByItself();
  // The wait counts from this focus, so Enter at 1500 is only 600 ms in. The next coming, at 1500,
  // starts it again, and 2400 is still too early.
  happen(new FocusEvent('focus'), 900);
  expect(press(['Enter', 1500])).toBe(false);
  comeByItself();
  expect(press(['Enter', 2400])).toBe(false);
  happen(new PointerEvent('pointerdown'), 2410);
  expect(press(['3', 2420])).toBe(true);
});

test('a user who comes later, or is there already, is heard at once', () => {
  comeByItself();
  // Five seconds after the window came, the focus starts no new wait.
  happen(new FocusEvent('focus'), 5000);
  expect(press(['Enter', 5100])).toBe(true);
  vi.mocked(document.hasFocus).mockReturnValue(true);
  comeByItself();
  expect(press(['3', 5200])).toBe(true);
  vi.mocked(document.hasFocus).mockReturnValue(false);
  api.sendShowWindow({ isByUser: true });
  expect(press(['3', 5300])).toBe(true);
});

test('a window that its shell brings long after, or anew, takes no keys either, whatever its page believes', () => {
  vi.mocked(document.hasFocus).mockReturnValue(true);
  api.sendSourceChanged();
  // Counted from 0, a press at 1500 would be late enough. It is ignored because the shell's word
  // at 1400 starts the wait.
  at(1400);
  listeners.get('comes-by-itself')?.(undefined);
  expect(press(['Enter', 1500])).toBe(false);
});

test('a call that ends while the window is hidden brings it by itself, though its page believes to have the focus', () => {
  vi.mocked(document.hasFocus).mockReturnValue(true);
  listeners.get('visible-changed')?.(false);
  api.sendCallStatus({ isCallActive: true });
  expect(press(['3', 100])).toBe(true);
  // The clock stands at 100 since the last press, so the next one comes 100 ms after the window.
  api.sendCallStatus({ isCallActive: false });
  expect(press(['3', 200])).toBe(false);
});
