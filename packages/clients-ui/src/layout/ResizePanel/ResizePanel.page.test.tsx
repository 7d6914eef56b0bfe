/*
 * Drives a real panel with synthetic pointer, mouse and click events and measures the result. It
 * covers dragging by edge controls and by the handle, the button that jumps between limits, and a
 * first size that doesn't fit. Unless a test says otherwise, heights run from 340 to 500 and
 * widths start at 296.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { ResizePanel, type ResizePanelProps } from './ResizePanel';

const text = page.getByText('Notes');
/**
 * The text stands directly in the content element, the one whose height and width the sizer sets.
 */
const getHeight = () => text.element().getBoundingClientRect().height;
const getWidth = () => text.element().getBoundingClientRect().width;

const Panel = (props: ResizePanelProps) => <ResizePanel {...props}>Notes</ResizePanel>;

/**
 * The pointer id, primary flag and button must fit what the drag hook accepts, or it ignores the
 * event.
 */
function firePointer(type: string, clientY: number, target: EventTarget = document) {
  target.dispatchEvent(
    new PointerEvent(type, { clientY, pointerId: 1, isPrimary: true, button: 0, bubbles: true, cancelable: true }),
  );
}

// Four pixels are the threshold. A move of 3 leaves 340 and stays a click, while 4 gives 344 and
// swallows the click.
test.each([
  [3, 340, 1],
  [4, 344, 0],
  [100, 440, 0],
])(
  'controls on the edge moved by %i px leave a height of %i, and are clicked %i times',
  async (distance, height, clicks) => {
    const onClick = vi.fn();
    mount(
      <Panel
        edgeControls={
          <button type="button" onClick={onClick}>
            Hide
          </button>
        }
      />,
    );
    const button = page.getByRole('button', { name: 'Hide' }).element();
    firePointer('pointerdown', 500, button);
    firePointer('pointermove', 500 - distance);
    firePointer('pointerup', 500 - distance);
    // Dispatched pointer events cause no click of their own, so the one that follows a release is
    // sent by hand.
    button.dispatchEvent(new MouseEvent('click', { detail: 1, bubbles: true, cancelable: true }));
    await expect.poll(getHeight).toBe(height);
    expect(onClick).toHaveBeenCalledTimes(clicks);

    // By key it is always a click.
    button.dispatchEvent(new MouseEvent('click', { detail: 0, bubbles: true, cancelable: true }));
    expect(onClick).toHaveBeenCalledTimes(clicks + 1);
  },
);

test('a left edge is dragged until the window loses the focus or the panel is hidden', async () => {
  const onChangeWidth = vi.fn();
  const { container, update } = mount(<Panel resizeEdge="left" onChangeWidth={onChangeWidth} />);
  const expectDragging = (isDragging: boolean) =>
    expect.poll(() => container.querySelector('.drag-panel--is-active') !== null).toBe(isDragging);
  const press = (clientX: number) => {
    container
      .querySelector('.drag-panel__handle')!
      .dispatchEvent(new MouseEvent('mousedown', { clientX, bubbles: true, cancelable: true }));
    return expectDragging(true);
  };
  const move = (clientX: number) => document.dispatchEvent(new MouseEvent('mousemove', { clientX }));

  await press(800);
  move(700);
  // 296 + (800 - 700) = 396.
  await expect.poll(getWidth).toBe(396);
  window.dispatchEvent(new Event('blur'));
  await expectDragging(false);
  move(600);

  await press(700);
  update(<Panel resizeEdge="left" onChangeWidth={onChangeWidth} isHidden />);
  move(600);
  // Either later move to 600 would have reported 496 if its drag had still been running.
  expect(onChangeWidth.mock.calls).toEqual([[396]]);
});

test('the button on the edge goes from one limit to the other', async () => {
  mount(<Panel maxHeight={480} />);
  const button = page.getByRole('button');
  await button.click();
  await expect.poll(getHeight).toBe(480);
  await button.click();
  await expect.poll(getHeight).toBe(340);
});

// 900 is clamped to 500. Once the panel has stored that, nothing is outside any more, so no second
// call follows.
test('a first size outside of the limits is mended, and told once', async () => {
  const onChangeHeight = vi.fn();
  mount(<Panel initialHeight={900} onChangeHeight={onChangeHeight} />);
  await expect.poll(getHeight).toBe(500);
  expect(onChangeHeight.mock.calls).toEqual([[500]]);
});
