/*
 * Works out the size of a panel along one axis and writes it straight to the content element's
 * style. Drags, jumps and corrected limits all pass through `change`, which updates the own state,
 * unless the owner gives a value, and tells the owner. The same drag object serves either the edge
 * controls or a `DragPanel`.
 */
import { clampResolve } from '@pelora/utils';
import { type ReactNode, type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

import { createBlock } from '../../className';
import { hasContent } from '../../content';
import { DragPanel, type DragPanelEdge } from '../DragPanel/DragPanel';
import { type PointerPosition, type ResizeDrag, usePointerDragResize } from './usePointerDragResize';

type PanelSize = {
  /** Given, the owner decides. */
  value?: number;
  initialValue: number;
  minValue: number;
  maxValue: number;
  onChange?: (size: number) => void;
};

type ResizePanelSizerProps = {
  edge: DragPanelEdge;
  size: PanelSize;
  contentRef: RefObject<HTMLElement | null>;
  edgeControls?: ReactNode;
  isHidden: boolean;
};

/** Further than this above the minimum, the panel counts as enlarged. */
const CHANGE_THRESHOLD = 10;

const block = createBlock('resize-panel');

/** Keeps the size of a panel, and draws that by which it is changed. */
export function ResizePanelSizer({
  edge,
  size: { value, initialValue, minValue, maxValue, onChange },
  contentRef,
  edgeControls,
  isHidden,
}: ResizePanelSizerProps) {
  const isResizeWidth = edge === 'left';
  const axis = isResizeWidth ? 'width' : 'height';
  const [ownValue, setOwnValue] = useState<number>();
  const drag = useRef<{ size: number; start: number }>(undefined);
  const clamp = clampResolve(minValue, maxValue);
  // The owner's value wins over a dragged one, and that over the initial one. The result is
  // clamped whatever its source.
  const wanted = value ?? ownValue ?? initialValue;
  const size = clamp(wanted);

  // A layout effect sets the size before the browser paints. The cleanup matters when the edge
  // changes: a height left behind would still apply to a panel now sized by width.
  useLayoutEffect(() => {
    const { style } = contentRef.current!;
    style[axis] = `${size}px`;
    return () => void style.removeProperty(axis);
  }, [contentRef, axis, size]);

  // With a given value nothing changes here until the owner passes a new one.
  const change = (next: number) => {
    if (value === undefined) setOwnValue(next);
    onChange?.(next);
  };
  const takeLimits = useEffectEvent(() => change(size));
  // Also true when the limits later close in on a kept size. An owner's value outside the limits
  // is clamped without a call.
  const isOutside = value === undefined && wanted !== size;
  useEffect(() => {
    // oxlint-disable-next-line react/set-state-in-effect -- the owner has to hear of it, too
    if (isOutside) takeLimits();
  }, [isOutside]);

  const setSize = (next: number) => {
    // Dragging on beyond a limit gives the same clamped size, so the owner isn't told again.
    if (clamp(next) !== size) change(clamp(next));
  };
  const coordinateOf = (point: PointerPosition) => (isResizeWidth ? point.clientX : point.clientY);
  const resizing: ResizeDrag = {
    startResize(point) {
      // Starts from the size in the layout, so the edge follows the pointer from where it is seen.
      // With 340 at a press on 500, a move to 400 gives 340 + 500 - 400 = 440.
      const measured = Number.parseFloat(getComputedStyle(contentRef.current!)[axis]);
      drag.current = { size: measured, start: coordinateOf(point) };
    },
    resize(event) {
      // Left and top edges: the panel grows when the pointer goes back.
      if (drag.current) setSize(drag.current.size + drag.current.start - coordinateOf(event));
    },
    stopResize() {
      drag.current = undefined;
    },
  };
  const jumpTo = (next: number) => () => {
    // Ends a running drag first, or its next move would undo the jump.
    resizing.stopResize();
    setSize(next);
  };

  // Must come before the check for hidden, since these controls stay when the panel goes.
  if (hasContent(edgeControls))
    return (
      <ResizePanelEdgeControls drag={resizing} isResizeEnabled={!isHidden} isResizeWidth={isResizeWidth}>
        {edgeControls}
      </ResizePanelEdgeControls>
    );
  if (isHidden) return null;
  return (
    <DragPanel
      type={isResizeWidth ? 'vertical' : 'horizontal'}
      resizeEdge={edge}
      direction={size - minValue > CHANGE_THRESHOLD}
      setMaxSize={jumpTo(maxValue)}
      setMinSize={jumpTo(minValue)}
      onResizeStart={resizing.startResize}
      onResize={resizing.resize}
      onResizeEnd={resizing.stopResize}
    />
  );
}

type ResizePanelEdgeControlsProps = {
  children: ReactNode;
  drag: ResizeDrag;
  isResizeEnabled: boolean;
  isResizeWidth: boolean;
};

function ResizePanelEdgeControls({ children, ...options }: ResizePanelEdgeControlsProps) {
  const { isResizing, onPointerDown, onClickCapture } = usePointerDragResize(options);
  return (
    <div
      className={block.element('edge-controls', { 'is-resizing': isResizing })}
      onPointerDown={onPointerDown}
      onClickCapture={onClickCapture}
    >
      {children}
    </div>
  );
}
