import type { FloatingContext } from '@floating-ui/react';
import type { KeyboardEvent } from 'react';

import { isUsable, listControls } from '../helpers/controls';

/** Controls that need these keys themselves. */
const OTHER_USES = 'input:not([type="checkbox"]), textarea, select, [contenteditable], [role="slider"]';

/** Arrow keys lead to the neighbour and round the end; Home and End to the first and the last. */
export function moveFocusByKey(event: KeyboardEvent, stops: readonly HTMLElement[]): void {
  if (stops.length === 0) return;
  const current = stops.findIndex((element) => element === document.activeElement);
  const targets: Record<string, number> = {
    ArrowDown: (current + 1) % stops.length,
    ArrowUp: Math.max(current, 0) - 1,
    Home: 0,
    End: -1,
  };
  const target = targets[event.key];
  if (target === undefined || event.altKey || event.ctrlKey || event.metaKey || event.shiftKey) return;
  event.preventDefault();
  event.stopPropagation();
  stops.at(target)?.focus();
}

/** Leads the focus through a panel, unless the key has another use there. */
export function moveFocusInPanel(event: KeyboardEvent, panel: Element): void {
  if (event.defaultPrevented || (event.target as Element).closest(OTHER_USES)) return;
  moveFocusByKey(event, listControls(panel).filter(isUsable));
}

/** The keys of a menu, for what holds its anchor and its panel: from the anchor they lead into an open panel. */
export const resolveMenuKeys =
  ({ open, elements: { domReference, floating } }: FloatingContext) =>
  (event: KeyboardEvent) => {
    const target = event.target as Element;
    // A dialog that stands inside the menu only for React has its own keys.
    const isHere = floating?.contains(target) || domReference?.contains(target);
    if (open && floating && isHere) moveFocusInPanel(event, floating);
  };
