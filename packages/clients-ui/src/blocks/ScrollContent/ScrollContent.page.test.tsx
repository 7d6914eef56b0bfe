/*
 * Checks in a real page, with real layout, when `ScrollContent` follows the end of its list. Only
 * the timeout functions are faked, so the tests step through the 400 ms wheel interval by hand.
 */
import { createRef } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { mount } from '../../testing';
import { ScrollContent, type ScrollContentHandle } from './ScrollContent';

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

/**
 * Content of 500.6 pixels in a frame of 100 leaves about 400 to scroll, hence the checks for more
 * than 399.
 */
function mountList() {
  const list = createRef<ScrollContentHandle>();
  const element = createRef<HTMLDivElement>();
  mount(
    <div style={{ height: 100 }}>
      <ScrollContent ref={list} contentRef={element}>
        <div style={{ height: 500.6 }} />
      </ScrollContent>
    </div>,
  );
  const scroller = element.current!;
  return {
    scroller,
    /** The position changes after the event, as it does in the browser. */
    wheelTo(position: number) {
      scroller.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
      scroller.scrollTop = position;
    },
    /** Where a new entry at the end leaves the reader. */
    follow() {
      list.current?.scrollToBottom();
      return scroller.scrollTop;
    },
  };
}

test('a list follows its end until the wheel leaves it, and again from the end on', () => {
  const { wheelTo, follow, scroller } = mountList();
  const end = follow();
  expect(end).toBeGreaterThan(399);

  wheelTo(200);
  // The event came before the move to 200, so the check at the end of the interval has to notice
  // it.
  vi.advanceTimersByTime(400);
  expect(follow()).toBe(200);

  // A scaled display stops short of the end.
  wheelTo(end - 1.4);
  vi.advanceTimersByTime(400);
  // Moves the list without a wheel event, so it still counts as following and returns to the end.
  scroller.scrollTop = 0;
  expect(follow()).toBe(end);
});

test('the last turn of the wheel decides, also when it comes just before a check', () => {
  const { wheelTo, follow } = mountList();
  wheelTo(0);
  vi.advanceTimersByTime(399);
  wheelTo(0);
  vi.advanceTimersByTime(1);
  // Lies beyond the end, so the browser stops at about 400.
  wheelTo(500);
  vi.advanceTimersByTime(800);
  expect(follow()).toBeGreaterThan(399);
});
