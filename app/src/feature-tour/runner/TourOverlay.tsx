/*
 * Places a spotlight and a tooltip around a target element, in a portal. Floating UI measures the
 * target in every frame; its result positions the tooltip and the arrow, and also supplies the
 * rectangle for the spotlight. Until a first position is known, the tooltip is transparent and the
 * spotlight absent. After that the step is reported as shown.
 */
import './TourOverlay.css';

import { arrow, autoUpdate, flip, type Middleware, offset, type Rect, shift, useFloating } from '@floating-ui/react';
import { ArrowIndicator, Portal } from '@pelora/clients-ui';
import { type CSSProperties, type ReactNode, type SyntheticEvent, useEffect, useEffectEvent, useState } from 'react';

import type { Placement } from '../contracts';

type Props = {
  target: HTMLElement;
  label: string;
  description: string;
  placement?: Placement;
  blockTargetInteraction?: boolean;
  onShown: () => void;
  children: ReactNode;
};

const SPOTLIGHT_PADDING = 7;
const ARROW_SIZE = 8;
const MARGIN = 12;
/**
 * The arrow points back at the target, so it is the opposite of the side on which the tooltip
 * stands.
 */
const ARROW_DIRECTIONS: Record<string, 'up' | 'down' | 'left' | 'right'> = {
  top: 'down',
  bottom: 'up',
  left: 'right',
  right: 'left',
};

/**
 * Moves nothing, and only passes the target's measured rectangle out through
 * `middlewareData.target`, so spotlight and tooltip rest on the same measurement.
 */
const measureTarget: Middleware = { name: 'target', fn: ({ rects }) => ({ data: rects.reference }) };

/** An open menu must not take a click on the tour for one outside itself. */
const shield = (event: SyntheticEvent) => event.stopPropagation();

/**
 * All four are coordinates from the left and top edges, not CSS insets. A target at x 100 with a
 * width of 50 gives `--left` 93px and `--right` 157px.
 */
const toSpotlight = ({ x, y, width, height }: Rect) =>
  ({
    '--left': `${x - SPOTLIGHT_PADDING}px`,
    '--top': `${y - SPOTLIGHT_PADDING}px`,
    '--right': `${x + width + SPOTLIGHT_PADDING}px`,
    '--bottom': `${y + height + SPOTLIGHT_PADDING}px`,
  }) as CSSProperties;

/** Dims the page but for the target, and holds a tooltip beside that wherever it moves. */
export function TourOverlay(props: Props) {
  const { target, label, description, placement = 'bottom', blockTargetInteraction, onShown, children } = props;
  // State instead of a ref: attaching the element causes a render, and the positioning gets to
  // know it.
  const [tooltip, setTooltip] = useState<HTMLElement | null>(null);
  const [tip, setTip] = useState<HTMLElement | null>(null);
  // The gap to the target is 7 + 8 + 4 = 19 pixels. `arrow` has to follow `shift`, because it is
  // aligned to the tooltip's shifted place.
  const position = useFloating({
    placement,
    strategy: 'fixed',
    elements: { reference: target, floating: tooltip },
    middleware: [
      offset(SPOTLIGHT_PADDING + ARROW_SIZE + 4),
      flip({ padding: MARGIN, crossAxis: false, fallbackAxisSideDirection: 'end' }),
      shift({ padding: MARGIN, crossAxis: true }),
      arrow({ element: tip, padding: MARGIN }),
      measureTarget,
    ],
    // Panels slide in, and nothing tells of that.
    whileElementsMounted: (...parts) => autoUpdate(...parts, { animationFrame: true }),
  });
  const { isPositioned, middlewareData } = position;
  // Taken from the computed placement, since `flip` may have changed the requested one.
  // `bottom-start` gives `bottom`.
  const [side = placement] = position.placement.split('-');

  useEffect(() => {
    // With `nearest`, a target that is already in full view does not scroll.
    target.scrollIntoView({ block: 'nearest' });
  }, [target]);
  // `onShown` may be a new function in every render. As an effect event it stays out of the
  // dependencies, so a mere render reports nothing again.
  const reportShown = useEffectEvent(onShown);
  useEffect(() => {
    if (isPositioned) reportShown();
  }, [isPositioned]);

  return (
    <Portal>
      <div className="tour-overlay" onPointerDown={shield} onMouseDown={shield} onClick={shield}>
        {isPositioned && (
          <div style={toSpotlight(middlewareData.target)}>
            <div className="tour-overlay__spotlight" />
            <div
              className={`tour-overlay__cover ${blockTargetInteraction ? '' : 'tour-overlay__cover--open'}`}
              onMouseDown={(event) => event.preventDefault()}
            />
          </div>
        )}
        <div
          ref={setTooltip}
          className="tour-overlay__tooltip"
          role="dialog"
          aria-label={label}
          aria-description={description}
          style={{ ...position.floatingStyles, opacity: isPositioned ? 1 : 0 }}
        >
          {children}
          <span
            ref={setTip}
            className={`tour-overlay__arrow tour-overlay__arrow--${side}`}
            style={{ left: middlewareData.arrow?.x, top: middlewareData.arrow?.y }}
          >
            <ArrowIndicator direction={ARROW_DIRECTIONS[side] ?? 'up'} size={ARROW_SIZE} />
          </span>
        </div>
      </div>
    </Portal>
  );
}
