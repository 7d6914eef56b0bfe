import {
  autoUpdate,
  type AutoUpdateOptions,
  computePosition,
  flip,
  hide,
  type Middleware,
  offset,
  type Placement,
  size,
  useFloating,
  type UseFloatingOptions,
} from '@floating-ui/react';
import { createDebugLogger } from '@pelora/features';

import { type OpenToggleOptions, useOpenToggle } from './useOpenToggle';

export type PlacementOptions = {
  /** Side and edge of the anchor at which the panel opens. */
  placement?: Placement;
  /** Pixels between anchor and panel. */
  offsetAlong?: number;
  /** Pixels by which the panel is moved along the anchor's edge. */
  offsetAway?: number;
  /** Whether it may open at the other side where it has no room. */
  isFlip?: boolean;
  /** Makes the panel as wide as its anchor. */
  widthParent?: boolean;
};

export type UseMenuOptions = OpenToggleOptions & PlacementOptions;

/** Hides a panel whose anchor was scrolled out of sight, and shows it again with the anchor. */
export async function syncReferenceVisibility({
  referenceElement,
  floatingElement,
}: {
  referenceElement: Element;
  floatingElement: HTMLElement;
}): Promise<void> {
  const { middlewareData } = await computePosition(referenceElement, floatingElement, { middleware: [hide()] });
  floatingElement.style.visibility = middlewareData.hide?.referenceHidden ? 'hidden' : 'visible';
}

/** Follows the anchor and checks whether it can be seen, while the panel is there. */
export function resolveFollowAnchor(
  logError: (error: unknown) => void,
  options?: AutoUpdateOptions,
): NonNullable<UseFloatingOptions['whileElementsMounted']> {
  return (reference, floatingElement, updatePosition) =>
    autoUpdate(
      reference,
      floatingElement,
      () => {
        updatePosition();
        if (reference instanceof Element)
          syncReferenceVisibility({ referenceElement: reference, floatingElement }).catch(logError);
      },
      options,
    );
}

/** What `useFloating` needs to place a panel. */
export function createPlacement({
  placement = 'bottom-start',
  offsetAlong = 0,
  offsetAway = 0,
  isFlip = true,
  widthParent,
}: PlacementOptions): Pick<UseFloatingOptions, 'placement' | 'middleware'> {
  return {
    placement,
    middleware: [
      offset({ mainAxis: offsetAlong, crossAxis: offsetAway }),
      flip({ mainAxis: isFlip, crossAxis: isFlip }),
      size({
        apply({ rects, elements }) {
          if (widthParent === true) elements.floating.style.width = `${rects.reference.width}px`;
        },
      }),
    ],
  };
}

/** The side is chosen for all that the panel holds, not for the part that the room at its last place has left in sight. */
const measureContent: Middleware = {
  name: 'measureContent',
  fn({ rects, elements, middlewareData }) {
    const panel = elements.floating.firstElementChild;
    const hidden = panel ? panel.scrollHeight - panel.clientHeight : 0;
    // Once for each placement: what follows goes on with the size that the panel then has.
    if (middlewareData.measureContent || hidden <= 0) return {};
    const floating = { ...rects.floating, height: rects.floating.height + hidden };
    return { reset: { rects: { ...rects, floating } } };
  },
};

const LEAST_ROOM = 100;

/** What has no room between the anchor and the window's edge is reached by scrolling. */
const keepInWindow = size({
  apply({ availableHeight, elements }) {
    elements.floating.style.setProperty('--menu-room', `${Math.max(LEAST_ROOM, availableHeight)}px`);
  },
});

const logError = createDebugLogger('useMenu').resolveDebugByMessage('error');
// Each frame, because an anchor may move without any scrolling, in a transition for instance.
const followAnchor = resolveFollowAnchor(logError, { animationFrame: true });

/** Open state and position of a panel at an anchor. For menus with an anchor of their own; else take `Menu`. */
export function useMenu({ parentOpen, setParentOpen, onChangeVisible, ...placement }: UseMenuOptions = {}) {
  const openState = useOpenToggle({ parentOpen, setParentOpen, onChangeVisible });
  const { middleware = [], ...placed } = createPlacement(placement);
  const { x, y, refs, strategy, context } = useFloating({
    ...placed,
    middleware: [measureContent, ...middleware, keepInWindow],
    open: openState.isOpenToggle,
    onOpenChange: openState.setOpenToggle,
    whileElementsMounted: followAnchor,
  });
  return { ...openState, x, y, refs, strategy, context };
}
