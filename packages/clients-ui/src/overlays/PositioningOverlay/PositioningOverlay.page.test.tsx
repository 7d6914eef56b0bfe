/*
 * Follows the overlay through opening and closing in a real browser, by its classes, its calls of
 * `onHidden` and the focus. `Example` puts a named dialog in a `Portal`, with a button on the page
 * behind it. Some tests fake `setTimeout` to control the short delay before the overlay changes,
 * and bring the real timers back before they wait for anything that the browser runs itself.
 */
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { Button } from '../../buttons/Button/Button';
import { Fab } from '../../buttons/Fab/Fab';
import { Portal } from '../../menus/Portal/Portal';
import { mount } from '../../testing';
import { Modal } from '../Modal/Modal';
import { ModalHeader } from '../Modal/modalParts';
import { PositioningOverlay, type PositioningOverlayProps } from './PositioningOverlay';

// Without this the faked `document.hidden` would stay on for the tests that follow.
afterEach(() => void vi.restoreAllMocks());

const Example = (props: PositioningOverlayProps) => (
  <>
    <button type="button">Behind</button>
    <Portal>
      <PositioningOverlay centered withBackdrop {...props}>
        <Modal>
          <ModalHeader>New room</ModalHeader>
          <input aria-label="Title" />
        </Modal>
      </PositioningOverlay>
    </Portal>
  </>
);
/**
 * Locators search anew at each use, so they can be made before anything is mounted. This one finds
 * the dialog only if `aria-labelledby` leads to the text of its `ModalHeader`.
 */
const dialog = page.getByRole('dialog', { name: 'New room' });
const input = page.getByRole('textbox');

test('stays until it has faded, and then says so once', async () => {
  // Returns the opacity at the moment of the call: a single result of '0' proves both that the
  // fade was over and that there was one call.
  const onHidden = vi.fn(() => getComputedStyle(document.querySelector('.positioning-overlay__content')!).opacity);
  const { update } = mount(<Example active onHidden={onHidden} />);
  await expect.element(input).toBeVisible();
  await expect.poll(() => document.querySelector('.positioning-overlay--animating')).toBeNull();
  update(<Example active={false} onHidden={onHidden} />);
  await expect.element(input).not.toBeInTheDocument();
  expect(onHidden.mock.results).toEqual([{ type: 'return', value: '0' }]);
});

test('opens and leaves also where the page draws nothing before the change', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const onHidden = vi.fn();
  const { update } = mount(<Example active onHidden={onHidden} />);
  // Fires the first delay of 100ms and commits the change at once, so no frame need have been
  // drawn since mounting. The overlay has to read its layout itself to give the transition a
  // start.
  flushSync(() => void vi.advanceTimersByTime(100));
  vi.useRealTimers();
  expect(document.querySelector('.positioning-overlay--animating')).not.toBeNull();
  await expect.poll(() => document.querySelector('.positioning-overlay--animating')).toBeNull();
  update(<Example active={false} onHidden={onHidden} />);
  await expect.poll(() => onHidden).toHaveBeenCalledOnce();
});

test('leaves also when the page around it is hidden meanwhile', async () => {
  const onHidden = vi.fn();
  // No `Portal` here: the overlay has to stand inside `container` to be hidden with it.
  const show = (active: boolean) => <PositioningOverlay active={active} onHidden={onHidden} />;
  const isAnimating = () => document.querySelector('.positioning-overlay--animating') !== null;
  const { container, update } = mount(show(true));
  await expect.poll(() => document.querySelector('.positioning-overlay--active')).not.toBeNull();
  await expect.poll(isAnimating).toBe(false);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  update(show(false));
  flushSync(() => void vi.advanceTimersByTime(10));
  vi.useRealTimers();
  expect(isAnimating()).toBe(true);
  // `display: none` cancels a running transition, so no `transitionend` comes, and `onHidden` must
  // be called all the same.
  container.style.display = 'none';
  await expect.poll(() => onHidden).toHaveBeenCalledOnce();
});

test('closed before it opened, it never appears, and says so as well', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const onHidden = vi.fn();
  const { update } = mount(<Example active onHidden={onHidden} />);
  // One millisecond short of the first delay, so the overlay is closed while its opening is still
  // pending. The timer isn't cancelled: it fires at 100ms, finds nothing to open and reports
  // `onHidden`.
  vi.advanceTimersByTime(99);
  update(<Example active={false} onHidden={onHidden} />);
  vi.advanceTimersByTime(1000);
  vi.useRealTimers();
  expect(document.querySelector('.positioning-overlay--active')).toBeNull();
  expect(onHidden).toHaveBeenCalledOnce();
});

test('hides at once in a hidden page', async () => {
  // Faked before mounting, so the opening also takes place in a hidden page.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  const onHidden = vi.fn();
  const { update } = mount(<Example active onHidden={onHidden} />);
  await expect.element(input).toBeInTheDocument();
  update(<Example active={false} onHidden={onHidden} />);
  await expect.element(input).not.toBeInTheDocument();
  expect(onHidden).toHaveBeenCalledOnce();
});

test('a dialog takes the focus, keeps the page out of reach, and gives the focus back', async () => {
  const unreachable = document.body.appendChild(document.createElement('div'));
  // Inert before the dialog opens, and it must still be so at the end: closing may free only what
  // the dialog itself has blocked.
  unreachable.inert = true;
  onTestFinished(() => unreachable.remove());
  const { update } = mount(<Example />);
  const behind = page.getByRole('button', { name: 'Behind' });
  // Puts the focus on the button, so that there is something to give it back to.
  await behind.click();
  update(<Example active />);
  await expect.element(dialog).toHaveFocus();
  await userEvent.tab();
  await expect.element(input).toHaveFocus();
  // The input is the last field in the dialog, so this step would reach the page if it weren't
  // blocked.
  await userEvent.tab();
  await expect.element(page.getByText('Behind')).not.toHaveFocus();
  update(<Example active={false} />);
  await expect.element(behind).toHaveFocus();
  expect(unreachable.inert).toBe(true);
});

function Toolbar() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <Fab icon="screen_share" title="Share" onClick={() => setIsOpen(true)} />
      <Portal>
        <PositioningOverlay active={isOpen} centered withBackdrop onClickBackdrop={() => setIsOpen(false)}>
          <Button onClick={() => setIsOpen(false)}>Done</Button>
        </PositioningOverlay>
      </Portal>
    </>
  );
}

test('a toolbar button that a key has pressed gets the focus back too, and one pressed by mouse does not', async () => {
  mount(<Toolbar />);
  const share = page.getByRole('button', { name: 'Share' });
  const done = page.getByRole('button', { name: 'Done' });
  // The button leaves the page only once the overlay has gone, so waiting for that keeps the focus
  // checks and the second round from starting too early.
  const finish = async () => {
    await done.click();
    await expect.element(done).not.toBeInTheDocument();
  };
  // Both rounds use the same mounted toolbar and close it in the same way; they differ only in how
  // Share is pressed.
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await finish();
  await expect.element(share).toHaveFocus();
  await share.click();
  await finish();
  await expect.element(share).not.toHaveFocus();
});
