import type { Locator } from 'vitest/browser';

/** What Chromium tells the page when a screen reader presses a control through the system's accessibility interface. */
export function pressByScreenReader(locator: Locator) {
  const control = locator.element() as HTMLElement;
  const event = { bubbles: true, cancelable: true };
  control.focus({ focusVisible: false });
  control.dispatchEvent(new PointerEvent('pointerdown', { ...event, pointerType: 'mouse' }));
  control.dispatchEvent(new MouseEvent('mousedown', event));
  control.dispatchEvent(new PointerEvent('click', { ...event, pointerType: 'mouse', detail: 1 }));
}
