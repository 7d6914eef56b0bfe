import type { FloatingContext } from '@floating-ui/react';
import { useEffect } from 'react';

/**
 * Escape would close an open menu, so Enter confirms nothing behind it: neither while nobody has the focus, as after a click
 * on the anchor, nor from a field of the menu. A dialog or the tour may lie above, and has keys of its own.
 */
export function useHeldEnter({ open, elements: { floating } }: FloatingContext): void {
  useEffect(() => {
    if (!open || !floating) return undefined;
    const hold = (event: KeyboardEvent) => {
      const isHere = event.target === document.body || floating.contains(event.target as Node);
      if (event.key === 'Enter' && isHere && !document.querySelector('[role="dialog"]')) event.stopPropagation();
    };
    // After all controls, and before the document, whose listeners share out the keys of the page.
    const { documentElement } = document;
    documentElement.addEventListener('keydown', hold);
    return () => documentElement.removeEventListener('keydown', hold);
  }, [open, floating]);
}
