import { blurCurrentTarget, preventDefault, resolveEventHandler } from '@pelora/utils';
import type { MouseEvent } from 'react';

export type ClickHandler = (event: MouseEvent<HTMLElement>) => void;

/** For a click that only the element itself may hear, not the row or card around it. */
export const resolveOwnClick = resolveEventHandler((event: MouseEvent<HTMLElement>) => preventDefault(event));

/** The same, and the element gives up the focus first: a pressed toolbar button keeps no ring. */
export const resolveBlurringClick = resolveEventHandler((event: MouseEvent<HTMLElement>) =>
  preventDefault(blurCurrentTarget(event)),
);

/** False for a click in a menu or dialog that a row has opened: React hands it up to the row, wherever it happened. */
export const isClickInside = ({ currentTarget, target }: MouseEvent) =>
  target instanceof Node && currentTarget.contains(target);
