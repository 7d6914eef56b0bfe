import { blurCurrentTarget, preventDefault, resolveEventHandler } from '@pelora/utils';
import type { MouseEvent } from 'react';

export type ClickHandler = (event: MouseEvent<HTMLElement>) => void;

/** For a click that only the element itself may hear, not the row or card around it. */
export const resolveOwnClick = resolveEventHandler((event: MouseEvent<HTMLElement>) => preventDefault(event));

let pressedByKey: HTMLElement | undefined;
const forgetPressed = () => {
  pressedByKey = undefined;
};

/** The button that has given up the focus to a press by key, until the user goes on somewhere else. */
export const getPressedByKey = () => pressedByKey;

/** The same, and the element gives up the focus first: a pressed toolbar button keeps no ring. */
export const resolveBlurringClick = resolveEventHandler((event: MouseEvent<HTMLElement>) => {
  const { currentTarget, detail } = event;
  blurCurrentTarget(event);
  // Only a click by mouse or finger has a count.
  if (detail === 0) {
    pressedByKey = currentTarget;
    for (const type of ['focusin', 'pointerdown'])
      document.addEventListener(type, forgetPressed, { once: true, capture: true });
  }
  return preventDefault(event);
});

/** False for a click in a menu or dialog that a row has opened: React hands it up to the row, wherever it happened. */
export const isClickInside = ({ currentTarget, target }: MouseEvent) =>
  target instanceof Node && currentTarget.contains(target);
