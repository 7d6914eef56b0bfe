import { clampResolve, noop } from '@pelora/utils';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import { useUpdateEffect } from './state';

export const Sides = { top: 'top', bottom: 'bottom', left: 'left', right: 'right' } as const;
export type Side = keyof typeof Sides;

export type EdgeResizeOptions = {
  targetRef: RefObject<HTMLElement | null>;
  /** In pixels. Without them the limits of the element's style hold; without any limit it can't be resized. */
  minValue?: number;
  maxValue?: number;
  initialValue?: number;
  /** The edge that is dragged. */
  resizeEdge: Side;
  onChange?: (size: number) => void;
};

type Drag = { element: HTMLElement; edge: Side; size: number; coordinate: number };
type PointerPosition = { clientX: number; clientY: number };

/** Further than this above the minimum, a size counts as changed by the user. */
const CHANGE_THRESHOLD = 10;

/** A length of a computed style; "none", "auto" and percentages are none. */
const toPixels = (length: string) => (length.endsWith('px') ? Number.parseFloat(length) : NaN);

/**
 * Resizes an element by one of its edges. The caller calls `startResize` when the edge is pressed, `resize` at each move
 * of the pointer and `stopResize` when it is released.
 */
export function useEdgeResize({
  targetRef,
  minValue,
  initialValue,
  maxValue,
  resizeEdge,
  onChange = noop,
}: EdgeResizeOptions) {
  const isHorizontal = resizeEdge === 'left' || resizeEdge === 'right';
  const axis = isHorizontal ? 'width' : 'height';
  const [{ size, minimum }, setApplied] = useState({
    size: minValue === undefined ? undefined : initialValue,
    minimum: minValue,
  });
  const lastSize = useRef(initialValue);
  const drag = useRef<Drag>(undefined);
  // What was found by measuring is no change that the owner has to hear of.
  const isFirstReportSilent = useRef(minValue === undefined || initialValue === undefined);

  const readStyle = (name: 'width' | 'min-width' | 'max-width' | 'height' | 'min-height' | 'max-height') =>
    targetRef.current ? toPixels(getComputedStyle(targetRef.current).getPropertyValue(name)) : NaN;
  const readMinimum = () => minValue ?? readStyle(`min-${axis}`);
  const readMaximum = () => maxValue ?? readStyle(`max-${axis}`);

  const apply = (wanted: number) => {
    const [minimum, maximum] = [readMinimum(), readMaximum()];
    if (!targetRef.current || ![minimum, maximum, wanted].every(Number.isFinite)) {
      setApplied((current) => ({ ...current, minimum }));
      return;
    }
    const next = clampResolve(minimum, maximum)(wanted);
    lastSize.current = next;
    targetRef.current.style[axis] = `${next}px`;
    setApplied((current) => (current.size === next && current.minimum === minimum ? current : { size: next, minimum }));
  };

  const applyLast = useEffectEvent(() => {
    const measure = () => {
      const measured = readStyle(axis);
      return Number.isFinite(measured) ? measured : readMinimum();
    };
    // Measuring costs a layout of the whole page, so not where the size is known.
    apply(lastSize.current ?? measure());
  });

  useLayoutEffect(() => {
    const onResize = () => applyLast();
    onResize();
    window.addEventListener('resize', onResize);
    return () => window.removeEventListener('resize', onResize);
    // oxlint-disable-next-line react/exhaustive-effect-dependencies, react-hooks/exhaustive-deps -- all that limits it
  }, [minValue, maxValue, axis, targetRef]);

  const stopResize = () => {
    drag.current = undefined;
  };
  useEffect(
    () => () => {
      if (drag.current?.edge === resizeEdge) drag.current = undefined;
    },
    [resizeEdge],
  );

  useUpdateEffect(() => {
    if (size === undefined) return;
    if (isFirstReportSilent.current) isFirstReportSilent.current = false;
    else if (size !== 0) onChange(size);
  }, [size, onChange]);

  const coordinateOf = (event: PointerPosition) => (isHorizontal ? event.clientX : event.clientY);
  return {
    startResize(event: PointerPosition) {
      const element = targetRef.current;
      const measured = readStyle(axis);
      drag.current =
        element && Number.isFinite(measured)
          ? { element, edge: resizeEdge, size: measured, coordinate: coordinateOf(event) }
          : undefined;
    },
    resize(event: PointerPosition) {
      if (drag.current?.element !== targetRef.current || drag.current?.edge !== resizeEdge) return;
      const distance = coordinateOf(event) - drag.current.coordinate;
      apply(drag.current.size + (resizeEdge === 'left' || resizeEdge === 'top' ? -distance : distance));
    },
    stopResize,
    setMaxValue() {
      stopResize();
      apply(readMaximum());
    },
    setMinValue() {
      stopResize();
      apply(readMinimum());
    },
    isChanged: size !== undefined && size - (minValue ?? (minimum || 0)) > CHANGE_THRESHOLD,
  };
}
