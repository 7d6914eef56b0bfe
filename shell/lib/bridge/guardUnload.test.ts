/*
 * Plays both the browser and the shell around a page that is a bare event target with a `reload`
 * to call. The tests dispatch `beforeunload` as a browser would, let the page speak through the
 * port that `guardUnload` returns, and let the shell agree through the listener registered with
 * `on`. They then look at whether the page stays and how often the clean-up ran.
 */
import { beforeEach, expect, test, vi } from 'vitest';

import { guardUnload } from './guardUnload';

const ownOfPlatform = vi.fn();
const cleanUp = vi.fn((event: Event) => event.preventDefault());
const reload = vi.fn();
const send = vi.fn();
let page: EventTarget;
let agree: (cause: 'close' | 'reload') => void;
let answerClosing: () => void;

/** True when the page wants to stay. */
const askToGo = () => !page.dispatchEvent(new Event('beforeunload', { cancelable: true }));

beforeEach(() => {
  vi.clearAllMocks();
  page = Object.assign(new EventTarget(), { location: { reload } });
  // Added before the page is guarded, so it goes in without a wrapper.
  page.addEventListener('beforeunload', ownOfPlatform);
  const on = (_channel: string, listener: (...values: unknown[]) => void) => {
    agree = listener;
    return () => {};
  };
  const port = guardUnload({ on, send, startData: undefined, request: vi.fn() }, page as unknown as Window);
  answerClosing = () => port.send('page-answers-closing');
});

test('a page that answers the shell begins to clean up only once the shell lets its window close', () => {
  page.addEventListener('beforeunload', cleanUp);
  answerClosing();
  expect([askToGo(), cleanUp.mock.calls.length]).toEqual([true, 0]);
  agree('close');
  expect([askToGo(), cleanUp.mock.calls.length]).toEqual([true, 1]);
  // The page names its own listener, though a wrapper was added in its place. Unless removal finds
  // that wrapper, the page goes on refusing to leave.
  page.removeEventListener('beforeunload', cleanUp);
  expect([askToGo(), reload.mock.calls.length]).toEqual([false, 0]);
});

test('a page that does not answer yet cleans up at once', () => {
  page.addEventListener('beforeunload', cleanUp);
  expect([askToGo(), cleanUp.mock.calls.length]).toEqual([true, 1]);
});

test('a reload goes through the same clean-up, and is asked for once more', () => {
  page.addEventListener('beforeunload', cleanUp);
  answerClosing();
  askToGo();
  agree('reload');
  expect([reload.mock.calls.length, askToGo(), cleanUp.mock.calls.length]).toEqual([1, true, 1]);
  // The first agreement has settled the refused attempt, so this one must not reload again.
  agree('reload');
  expect(reload).toHaveBeenCalledOnce();
});

test('what the platform listens to stays its own', () => {
  answerClosing();
  expect([askToGo(), ownOfPlatform.mock.calls.length]).toEqual([false, 1]);
  // There is no wrapper to look up for this listener, so it has to be removed as it is.
  page.removeEventListener('beforeunload', ownOfPlatform);
  askToGo();
  expect(ownOfPlatform).toHaveBeenCalledOnce();
});
