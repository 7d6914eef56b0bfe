import type { FloatingContext } from '@floating-ui/react';
import { useEffect } from 'react';

/** By a dialog or the tour, which have keys of their own. One that the menu stands in, and those under it, don't count. */
const isCovered = (anchor: Element | null) =>
  [...document.querySelectorAll('[role="dialog"]:not([inert])')].some((dialog) => !dialog.contains(anchor));

/**
 * Escape would close an open menu, so Enter confirms nothing behind it: neither while nobody has the focus, as after a click
 * on the anchor, nor from a field of the menu.
 */
export function useWithheldEnter({ open, elements: { domReference: anchor, floating } }: FloatingContext): void {
  useEffect(() => {
    if (!open || !floating) return undefined;
    const withhold = (event: KeyboardEvent) => {
      const isHere = event.target === document.body || floating.contains(event.target as Node);
      if (event.key === 'Enter' && isHere && !isCovered(anchor)) event.stopPropagation();
    };
    // After all controls, and before the document, whose listeners share out the keys of the page.
    const { documentElement } = document;
    documentElement.addEventListener('keydown', withhold);
    return () => documentElement.removeEventListener('keydown', withhold);
  }, [open, anchor, floating]);
}
