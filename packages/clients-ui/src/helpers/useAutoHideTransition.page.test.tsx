import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

import { mount } from '../testing';
import { type AutoHideTransitionOptions, useAutoHideTransition } from './useAutoHideTransition';

function Panel(options: AutoHideTransitionOptions) {
  const elRef = useRef<HTMLDivElement>(null);
  const { active, animating } = useAutoHideTransition({ elRef, transitionPropertyName: 'opacity', ...options });
  return (
    (active || animating) && (
      <div ref={elRef} data-active={active}>
        <button type="button">Mute</button>
      </div>
    )
  );
}

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

test('content hides when the pointer rests, and stays in the page until its transition has ended', async () => {
  const onChangeActive = vi.fn();
  const { container } = mount(<Panel onChangeActive={onChangeActive} />);
  const isActive = () => container.querySelector('div')?.dataset.active;
  const endTransition = (propertyName: string) =>
    container
      .querySelector('div')
      ?.dispatchEvent(new TransitionEvent('transitionend', { propertyName, bubbles: true }));
  const movePointer = () => flushSync(() => void window.dispatchEvent(new PointerEvent('pointermove')));

  // The last move counts, also when it follows another closely.
  vi.advanceTimersByTime(2_000);
  movePointer();
  movePointer();
  vi.advanceTimersByTime(2_900);
  expect(onChangeActive.mock.calls).toEqual([[true]]);
  flushSync(() => void vi.advanceTimersByTime(300));
  expect(onChangeActive.mock.calls).toEqual([[true], [false]]);
  expect(isActive()).toBe('false');

  flushSync(() => endTransition('color'));
  expect(isActive()).toBe('false');
  flushSync(() => endTransition('opacity'));
  expect(isActive()).toBeUndefined();
  movePointer();
  expect(isActive()).toBe('true');
});

test('Tab brings the content back too, and it stays while the keyboard is in it', () => {
  const { container } = mount(<Panel />);
  const isActive = () => container.querySelector('div')?.dataset.active;
  const wait = () => flushSync(() => void vi.advanceTimersByTime(3_200));
  wait();
  expect(isActive()).toBe('false');
  flushSync(() => void document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab' })));
  expect(isActive()).toBe('true');

  const button = container.querySelector('button')!;
  button.focus();
  wait();
  expect(isActive()).toBe('true');
  button.blur();
  wait();
  expect(isActive()).toBe('false');
});

test('an owner that decides hears nothing', async () => {
  const onChangeActive = vi.fn();
  const { container, update } = mount(<Panel parentActive onChangeActive={onChangeActive} />);
  await expect.poll(() => container.querySelector('div')?.dataset.active).toBe('true');
  update(<Panel parentActive={false} onChangeActive={onChangeActive} />);
  await expect.poll(() => container.querySelector('div')?.dataset.active).toBe('false');
  expect(onChangeActive).not.toHaveBeenCalled();
});
