/*
 * Translates pointer, wheel and size events of the board's surface into calls on the editor and
 * its view. The first pointer to go down leads: it alone presses, moves and releases, until it
 * goes up or is cancelled. Every handled pointer event is also reported to the host in scene
 * coordinates, along with a map of the pointers that are down.
 */
import type { Editor } from '../model/Editor';
import { findHandle, findTopmost, getSelectionBox } from '../model/gestures';
import type { PointerPosition } from '../port';
import type { Point } from '../scene/elements';
import { contains } from '../scene/geometry';

const MAIN_BUTTON = 0;
const MIDDLE_BUTTON = 1;
const WHEEL_LINE = 16;
/** A notch of a mouse wheel is far more than a pinch reports, and would jump. */
const LARGEST_ZOOM_DELTA = 25;

/**
 * Client coordinates count from the window's corner, and the view expects them from the surface's.
 */
export function getPlace(surface: Element, { clientX, clientY }: { clientX: number; clientY: number }): Point {
  const { left, top } = surface.getBoundingClientRect();
  return [clientX - left, clientY - top];
}

/** Tells what a press would do, where the tool alone doesn't. */
function getCursor({ board }: Editor, point: Point): string {
  if (board.state.tool !== 'select') return '';
  const box = getSelectionBox(board);
  const handle = findHandle(board, point);
  // Handles without a selection box aren't corners of one, so no resize direction would fit them.
  if (handle >= 0 && !box) return 'crosshair';
  // Relies on the corners being listed round the box: 0 and 2 share one diagonal, 1 and 3 the
  // other.
  if (handle >= 0) return handle % 2 === 0 ? 'nwse-resize' : 'nesw-resize';
  return (box && contains(box, point)) || findTopmost(board, point) ? 'move' : '';
}

/** Hands the pointer, the wheel and the size of `surface` to the editor, until the function that it gives is called. */
export function listenToSurface(editor: Editor, surface: HTMLElement): () => void {
  const { board, view } = editor;
  const pointersMap = new Map<number, PointerPosition>();
  let leadingPointer: number | undefined;

  const report = (event: PointerEvent, place: Point, isDown: boolean) => {
    const [x, y] = view.toScene(place);
    // The same map is changed and handed over each time, so a receiver that wants to keep a state
    // must copy it.
    if (isDown) pointersMap.set(event.pointerId, { x, y });
    else pointersMap.delete(event.pointerId);
    editor.props.onPointerUpdate?.({ pointer: { x, y }, button: isDown ? 'down' : 'up', pointersMap });
  };

  const onDown = (event: PointerEvent) => {
    if (event.button !== MAIN_BUTTON && event.button !== MIDDLE_BUTTON) return;
    const place = getPlace(surface, event);
    // With the capture, moves and the release still arrive here when the pointer leaves the
    // surface. Otherwise a drag could end without its release.
    surface.setPointerCapture(event.pointerId);
    // A second finger is captured and reported but starts no gesture of its own.
    if (leadingPointer === undefined) {
      leadingPointer = event.pointerId;
      editor.press(place, { isPanning: event.button === MIDDLE_BUTTON, isAdding: event.shiftKey });
    }
    report(event, place, true);
  };

  const onMove = (event: PointerEvent) => {
    const place = getPlace(surface, event);
    // The cursor isn't recomputed for the leading pointer, so it stays the same throughout a drag.
    if (event.pointerId === leadingPointer) editor.move(place, event.shiftKey);
    else surface.style.cursor = getCursor(editor, view.toScene(place));
    report(event, place, pointersMap.has(event.pointerId));
  };

  const onUp = (event: PointerEvent) => {
    if (event.pointerId === leadingPointer) {
      // Cleared for a cancelled pointer too, or no later press could lead.
      leadingPointer = undefined;
      editor.release();
    }
    report(event, getPlace(surface, event), false);
  };

  const onDoubleClick = (event: MouseEvent) => {
    if (board.state.tool === 'select' && !board.state.isLoading)
      editor.startTyping(view.toScene(getPlace(surface, event)));
  };

  const onWheel = (event: WheelEvent) => {
    // Keeps the page from scrolling, and a pinch, which browsers send as a wheel with ctrlKey,
    // from zooming the page.
    event.preventDefault();
    // Some browsers and mice report lines instead of pixels. Three lines count as 48 pixels.
    const unit = event.deltaMode === WheelEvent.DOM_DELTA_PIXEL ? 1 : WHEEL_LINE;
    const [x, y] = [event.deltaX * unit, event.deltaY * unit];
    if (event.ctrlKey || event.metaKey) {
      const delta = Math.sign(y) * Math.min(Math.abs(y), LARGEST_ZOOM_DELTA);
      // A delta of 100 is cut to 25 and zooms by exp(-0.25), about 0.78, while -25 gives about
      // 1.28. The two cancel out, and the place under the pointer is passed as the zoom's centre.
      view.zoomBy(Math.exp(-delta / 100), getPlace(surface, event));
    } else if (event.shiftKey && x === 0) view.panBy(y, 0);
    else view.panBy(x, y);
  };

  const listening = new AbortController();
  const { signal } = listening;
  surface.addEventListener('pointerdown', onDown, { signal });
  surface.addEventListener('pointermove', onMove, { signal });
  surface.addEventListener('pointerup', onUp, { signal });
  surface.addEventListener('pointercancel', onUp, { signal });
  surface.addEventListener('dblclick', onDoubleClick, { signal });
  // Must not be passive, since a passive listener can't prevent the default.
  surface.addEventListener('wheel', onWheel, { signal, passive: false });
  // An observer also reports once when it starts observing, which gives the view its first size.
  const sizes = new ResizeObserver(() => view.resize(surface.clientWidth, surface.clientHeight));
  sizes.observe(surface);
  return () => {
    listening.abort();
    // The signal covers listeners and not the observer, which has to be stopped separately.
    sizes.disconnect();
  };
}
