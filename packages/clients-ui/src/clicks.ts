import { blurCurrentTarget, preventDefault, resolveEventHandler } from '@pelora/utils';
import type { FocusEvent, MouseEvent } from 'react';

export type ClickHandler = (event: MouseEvent<HTMLElement>) => void;

/**
 * Whether a press comes from a mouse or finger. One by key has no count, and one that a screen reader makes no device: it moves
 * the focus to the control first, and the focus is to stay there.
 */
export const isByMouse = ({ detail, sourceCapabilities }: UIEvent & { sourceCapabilities?: object | null }) =>
  detail > 0 && sourceCapabilities !== null;

/** For a click that only the element itself may hear, not the row or card around it. */
export const resolveOwnClick = resolveEventHandler((event: MouseEvent<HTMLElement>) => preventDefault(event));

/** The same, and after a click by mouse the element gives up the focus first: Space then talks instead of pressing it. */
export const resolveBlurringClick = resolveEventHandler((event: MouseEvent<HTMLElement>) => {
  if (isByMouse(event.nativeEvent)) blurCurrentTarget(event);
  return preventDefault(event);
});

/**
 * For the press of a mouse on what is only clicked, not selected or typed into: whoever is writing goes on. Nobody else has
 * the focus afterwards, since Space is to talk, and Enter to call.
 */
export const keepWriting = (event: MouseEvent) => {
  if (!isByMouse(event.nativeEvent)) return;
  event.preventDefault();
  const { activeElement } = document;
  if (activeElement instanceof HTMLElement && !activeElement.matches(':read-write')) activeElement.blur();
};

/** For what never keeps the focus of a mouse. By key it stays reachable. */
export const blurUnlessByKey = (event: FocusEvent<HTMLElement>) => {
  if (!event.currentTarget.matches(':focus-visible')) blurCurrentTarget(event);
};

/** The second click of a double click. It is heard of only where the first has left the same button, or one of its name. */
export const isRepeatedClick = ({ detail }: MouseEvent) => detail > 1;

/** False for a click in a menu or dialog that a row has opened: React hands it up to the row, wherever it happened. */
export const isClickInside = ({ currentTarget, target }: MouseEvent) =>
  target instanceof Node && currentTarget.contains(target);
