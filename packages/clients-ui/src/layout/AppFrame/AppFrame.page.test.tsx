/*
 * Sends mouse events by hand and moves the clock with fake timers, then reads the frame's computed
 * cursor to see when it hides and returns.
 */
import { flushSync } from 'react-dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { mount } from '../../testing';
import { AppFrame } from './AppFrame';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

test('in compact mode the pointer hides while it rests', async () => {
  const { container, update } = mount(<AppFrame isCompact />);
  const getCursor = () => getComputedStyle(container.firstElementChild!).cursor;
  // `flushSync` makes React draw the state change before the next line reads the style.
  const move = () => flushSync(() => void document.dispatchEvent(new MouseEvent('mousemove')));
  const rest = (ms: number) => flushSync(() => void vi.advanceTimersByTime(ms));

  move();
  rest(3_999);
  expect(getCursor()).toBe('auto');
  rest(1);
  expect(getCursor()).toBe('none');
  move();
  expect(getCursor()).toBe('auto');

  rest(4_000);
  expect(getCursor()).toBe('none');
  // Leaving compact mode while the pointer is hidden must bring it back, and later moves must no
  // longer start a countdown.
  update(<AppFrame />);
  await expect.poll(getCursor).toBe('auto');
  move();
  rest(4_000);
  expect(getCursor()).toBe('auto');
});
