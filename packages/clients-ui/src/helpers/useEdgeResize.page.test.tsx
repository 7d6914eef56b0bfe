/*
 * Plays drags on `useEdgeResize` against real layout, since the hook reads computed styles and
 * writes its result to the element. `renderPanel` mounts a bare div as the target and hands out
 * the hook's current result. The tests call its methods in the order of a drag and compare the
 * size on the page.
 */
import { useRef } from 'react';
import { expect, test, vi } from 'vitest';

import { mount } from '../testing';
import { type EdgeResizeOptions, useEdgeResize } from './useEdgeResize';

type Options = Omit<EdgeResizeOptions, 'targetRef'> & { style?: React.CSSProperties };

function renderPanel(options: Options) {
  let resizing!: ReturnType<typeof useEdgeResize>;
  function Panel({ style, ...rest }: Options) {
    const targetRef = useRef<HTMLDivElement>(null);
    resizing = useEdgeResize({ targetRef, ...rest });
    return <div ref={targetRef} style={style} />;
  }
  const { container } = mount(<Panel {...options} />);
  const drag = (from: number, to: number) => {
    resizing.startResize({ clientX: from, clientY: from });
    resizing.resize({ clientX: to, clientY: to });
    resizing.stopResize();
  };
  // `getResizing` is a function because each render makes a new result, and `isChanged` holds only
  // for the render it came from.
  return { panel: container.firstElementChild as HTMLElement, drag, getResizing: () => resizing };
}

test('a left edge drawn to the left widens the panel, within its limits', async () => {
  const onChange = vi.fn();
  const { panel, drag, getResizing } = renderPanel({
    resizeEdge: 'left',
    minValue: 296,
    maxValue: 500,
    initialValue: 300,
    onChange,
  });
  expect(panel.offsetWidth).toBe(300);
  // The move of -30 counts as +30 on a left edge: 300 + 30 = 330. That is 34 above the minimum,
  // more than the threshold of 10.
  drag(100, 70);
  expect(panel.offsetWidth).toBe(330);
  await expect.poll(() => getResizing().isChanged).toBe(true);
  drag(100, 900);
  expect(panel.offsetWidth).toBe(296);
  await expect.poll(() => getResizing().isChanged).toBe(false);
  getResizing().setMaxValue();
  expect(panel.offsetWidth).toBe(500);
  await expect.poll(() => onChange.mock.calls.flat()).toEqual([330, 296, 500]);

  getResizing().resize({ clientX: 0, clientY: 0 });
  expect(panel.offsetWidth).toBe(500);
});

test('without limits of its own, a panel keeps to those of its style', () => {
  const style = { height: 200, minHeight: 100, maxHeight: 250 };
  const { panel, drag } = renderPanel({ resizeEdge: 'bottom', style });
  drag(0, 100);
  expect(panel.offsetHeight).toBe(250);

  // The computed `max-height` is "none" here, which reads as NaN, so `apply` leaves the height at
  // 200.
  const unlimited = renderPanel({ resizeEdge: 'bottom', style: { height: 200 } });
  unlimited.drag(0, 100);
  expect(unlimited.panel.offsetHeight).toBe(200);
});
