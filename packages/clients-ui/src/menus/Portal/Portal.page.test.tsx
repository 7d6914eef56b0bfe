/*
 * Checks in a real browser that `Portal` has its container in the page before the layout effects
 * and autofocus of its children run.
 */
import { useLayoutEffect, useRef } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { Portal } from './Portal';

test('what stands in it can be measured and take the focus at once', () => {
  const heights: number[] = [];
  function Panel() {
    const ref = useRef<HTMLDivElement>(null);
    // In a detached container `clientHeight` would be 0 here, and `autoFocus` would have no
    // effect.
    useLayoutEffect(() => void heights.push(ref.current!.clientHeight), []);
    return (
      <div ref={ref} style={{ height: 50 }}>
        <input autoFocus aria-label="Name" />
      </div>
    );
  }
  mount(
    <Portal>
      <Panel />
    </Portal>,
  );
  // Exactly one measurement, already at the full 50 pixels.
  expect(heights).toEqual([50]);
  expect(document.activeElement).toBe(page.getByRole('textbox', { name: 'Name' }).element());
});
