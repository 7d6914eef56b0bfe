/*
 * Runs FloatContent in a browser and follows its children out of view: hidden by `active`, hidden
 * by itself after a pause, and hidden while the transition is cut short. Removal is awaited by
 * polling, as it comes after the transition and not with the update.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { FloatContent, type FloatContentProps } from './FloatContent';

const bar = page.getByText('Controls');

test.each<FloatContentProps>([{ type: 'position' }, { type: 'opacity' }, { position: 'top' }])(
  'hidden content leaves the page after its transition (%o)',
  async (props) => {
    const show = (active: boolean) => (
      <div style={{ position: 'relative', height: 100, overflow: 'hidden' }}>
        <FloatContent {...props} active={active}>
          Controls
        </FloatContent>
      </div>
    );
    const { update } = mount(show(true));
    await expect.element(bar).toBeVisible();
    update(show(false));
    // Still there right after the update, because the children stay mounted while `animating` is
    // true.
    await expect.element(page.getByText('Controls')).toBeInTheDocument();
    await expect.element(bar).not.toBeInTheDocument();
  },
);

test('content that stays is out of reach while it is hidden', async () => {
  const show = (active: boolean) => (
    <FloatContent active={active} isNotUnmount>
      Controls
    </FloatContent>
  );
  const { update } = mount(show(true));
  await expect.element(bar).toBeVisible();
  update(show(false));
  await expect.element(bar).not.toBeVisible();
  await expect.element(bar).toBeInTheDocument();
});

test('an owner that is drawn again when the content hides leaves it hidden', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const changes: boolean[] = [];
  function Owner() {
    const [, setActive] = useState(true);
    // `setActive` is a new function at each drawing, which must neither show the content again nor
    // add a report. The owner's state goes from true to false when the content hides, and that
    // causes the redraw.
    return (
      <FloatContent
        setActive={(active) => {
          changes.push(active);
          setActive(active);
        }}
      >
        Controls
      </FloatContent>
    );
  }
  mount(<Owner />);
  await expect.element(bar).toBeVisible();
  vi.advanceTimersByTime(3_000);
  await expect.element(bar).not.toBeInTheDocument();
  expect(changes).toEqual([true, false]);
});

test('content leaves also when the page around it is hidden on its way out', async () => {
  const show = (active: boolean) => <FloatContent active={active}>Controls</FloatContent>;
  const { container, update } = mount(show(true));
  await expect.element(bar).toBeVisible();
  // Waits out any transition of the first showing, so that the class seen below belongs to the
  // hiding.
  await expect.poll(() => container.querySelector('.float-content--animating')).toBeNull();
  update(show(false));
  // Polls without a pause, to catch the transition before it ends.
  await expect.poll(() => container.querySelector('.float-content--animating'), { interval: 0 }).not.toBeNull();
  // An element that isn't displayed has its transition cancelled, so no `transitionend` comes and
  // the removal can't depend on that event alone.
  container.style.display = 'none';
  await expect.element(bar).not.toBeInTheDocument();
});
