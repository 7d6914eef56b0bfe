/*
 * Tells a click from a drag on the same element. A press starts listeners on the document, and the
 * drag begins once the pointer has moved far enough along the resize axis. Release, cancel, loss
 * of focus, disabling and unmounting all finish through one `end` function. A drag leaves a mark
 * that makes the click after it be dropped.
 */
import { preventDefault } from '@pelora/utils';
import {
  type MouseEvent,
  type PointerEvent as ReactPointerEvent,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';

import { useUnmountCallback } from '../../helpers/state';

export type PointerPosition = { clientX: number; clientY: number };

export type ResizeDrag = {
  startResize(point: PointerPosition): void;
  resize(event: PointerPosition): void;
  stopResize(): void;
};

type PointerDragOptions = { drag: ResizeDrag; isResizeEnabled: boolean; isResizeWidth: boolean };

/** A press that moves less than this, in pixels, is a click. */
const DRAG_THRESHOLD = 4;

/** Lets controls be clicked and dragged alike: whoever has dragged them hasn't clicked them. */
export function usePointerDragResize({ drag, isResizeEnabled, isResizeWidth }: PointerDragOptions) {
  const [isResizing, setIsResizing] = useState(false);
  const wasDragged = useRef(false);
  const endTracking = useRef<() => void>(undefined);
  // The listeners outlive the render that added them. Through this ref they reach the current
  // size, limits and callbacks instead of those from the press.
  const latestDrag = useRef(drag);
  useLayoutEffect(() => {
    latestDrag.current = drag;
  });
  useEffect(() => {
    if (!isResizeEnabled) endTracking.current?.();
  }, [isResizeEnabled]);
  useUnmountCallback(() => endTracking.current?.());

  const track = ({ pointerId, clientX, clientY }: ReactPointerEvent) => {
    const start = { clientX, clientY };
    const coordinate = isResizeWidth ? 'clientX' : 'clientY';
    // One abort removes all four listeners.
    const listeners = new AbortController();
    let isStarted = false;

    const onMove = (event: PointerEvent) => {
      if (event.pointerId !== pointerId) return;
      if (!isStarted) {
        if (Math.abs(event[coordinate] - start[coordinate]) < DRAG_THRESHOLD) return;
        isStarted = true;
        wasDragged.current = true;
        setIsResizing(true);
        // Starts from the press, not from here, so the first pixels count too: a move of 4 resizes
        // by 4.
        latestDrag.current.startResize(start);
      }
      latestDrag.current.resize(event);
    };
    const end = () => {
      listeners.abort();
      endTracking.current = undefined;
      // A press that never became a drag has nothing to stop.
      if (!isStarted) return;
      latestDrag.current.stopResize();
      setIsResizing(false);
    };
    const onRelease = (event: PointerEvent) => {
      if (event.pointerId === pointerId) end();
    };

    const options = { signal: listeners.signal };
    document.addEventListener('pointermove', onMove, options);
    document.addEventListener('pointerup', onRelease, options);
    document.addEventListener('pointercancel', onRelease, options);
    window.addEventListener('blur', end, options);
    endTracking.current = end;
  };

  return {
    isResizing,
    onPointerDown(event: ReactPointerEvent) {
      // While one press is tracked, another can't replace its listeners.
      if (event.button !== 0 || !event.isPrimary || endTracking.current) return;
      // Cleared at each new press, because a drag may end without a click and would otherwise
      // swallow the next real one.
      wasDragged.current = false;
      if (isResizeEnabled && !event.isDefaultPrevented()) track(event);
    },
    // The capture phase comes before the click handlers of the controls inside.
    onClickCapture(event: MouseEvent) {
      // A click by key has no count.
      if (event.detail === 0 || !wasDragged.current) return;
      wasDragged.current = false;
      preventDefault(event);
    },
  };
}
