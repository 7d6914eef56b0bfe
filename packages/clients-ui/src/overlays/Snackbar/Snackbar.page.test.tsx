/*
 * Mounts toasts in a browser and checks how each one leaves: by its timer, by a click, or through
 * its ref. The polling helpers wait for the open class or for the `onHide` call, since both come
 * some renders after the step that causes them. The timer test moves the faked clock by hand, and
 * the click tests switch the timer off with a time of 0.
 */
import { createRef } from 'react';
import { afterEach, beforeEach, expect, type Mock, test, vi } from 'vitest';
import { page } from 'vitest/browser';

import { mount } from '../../testing';
import { NotificationsPlaceContainer } from '../NotificationsPlaceContainer/NotificationsPlaceContainer';
import { Snackbar, type SnackbarReference } from './Snackbar';

// Only these two functions are faked, so animation frames and CSS transitions still run by the
// browser's own clock.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

const isOpen = () => document.querySelector('.snackbar--open') !== null;
const opens = () => expect.poll(isOpen).toBe(true);
/**
 * Waits for exactly one call: a toast that never reports, or has already reported twice, fails
 * here.
 */
const hides = (onHide: Mock) => expect.poll(() => onHide.mock.calls.length).toBe(1);

test('leaves by itself after its time', async () => {
  const onHide = vi.fn();
  mount(
    <Snackbar autoHide timeoutHiding={700} onHide={onHide}>
      Connected
    </Snackbar>,
  );
  await opens();
  // Must follow `opens`: the timer is requested in the same step that activates the toast, so time
  // advanced earlier could pass before it exists. At 699 of 700 ms the toast still stands, and the
  // next millisecond fires the timer.
  vi.advanceTimersByTime(699);
  expect(isOpen()).toBe(true);
  vi.advanceTimersByTime(1);
  await hides(onHide);
});

// The last column is the expected log. A click on an action first runs its callback and then
// bubbles to the toast, hence `retry` before `click`. The close button must log one `click` even
// where the whole toast listens too.
test.each([
  ['an action of a toast that hides itself', true, 'Retry', [['retry'], ['click']]],
  ['the close button', false, 'Close', [['click']]],
  ['the close button of a toast that hides itself', true, 'Close', [['click']]],
])('%s closes it', async (_case, autoHide, name, calls) => {
  const onHide = vi.fn();
  const log = vi.fn();
  mount(
    <Snackbar
      autoHide={autoHide}
      timeoutHiding={0}
      closeActionText="Close"
      actions={[{ key: 'retry', text: 'Retry', callback: () => log('retry') }]}
      onClick={() => log('click')}
      onHide={onHide}
    >
      No connection
    </Snackbar>,
  );
  await opens();
  await page.getByRole('button', { name }).click();
  await hides(onHide);
  expect(log.mock.calls).toEqual(calls);
});

// There is no wait for `opens` here: the toast may be closed before it was ever rendered as
// active, and `onHide` must still come once.
test('closed by its owner as soon as it opens, it leaves as well', async () => {
  const onHide = vi.fn();
  const toast = createRef<SnackbarReference>();
  mount(<Snackbar ref={toast} onHide={onHide} />);
  toast.current?.deactivate();
  await hides(onHide);
});

test('its owner can close it', async () => {
  const onHide = vi.fn();
  const toast = createRef<SnackbarReference>();
  mount(<Snackbar ref={toast} onHide={onHide} />);
  await opens();
  toast.current?.deactivate();
  await hides(onHide);
});

test('covers no more of the page than its message needs', () => {
  mount(
    <NotificationsPlaceContainer>
      <Snackbar onHide={vi.fn()}>No camera</Snackbar>
    </NotificationsPlaceContainer>,
  );
  expect(page.getByRole('status').element().clientWidth).toBeLessThan(200);
});
