/*
 * Turns a press on the board into a `Gesture`. A `start…` function reads the board at the press
 * and keeps what it needs in a closure. Its `move` then writes to the board as the pointer
 * travels, and `end`, where there is one, closes the gesture. `startSelecting` chooses between
 * moving, resizing and framing by what lies under the press. Moving and resizing are reckoned from
 * the state at the press, while strokes and erasing build on the previous point.
 */
import type { Box, DrawableElement, PathElement, Point } from '../scene/elements';
import { isInvisiblySmallElement, isPathElement } from '../scene/forms';
import { boxAround, contains, distance, getCorners, grow, isHit, placePath, stretch, unite } from '../scene/geometry';
import type { Board } from './Board';

/** What happens between a press and its release. Points are the scene's. */
export type Gesture = {
  /** `isConstrained`: Shift is held. */
  move(point: Point, isConstrained: boolean): void;
  end?(): void;
};

/** Pixels of the screen. */
const SELECTION_MARGIN = 6;
const REACH = 6;
const DRAG_THRESHOLD = 3;
const SMALLEST_SIDE = 8;

/**
 * Keeps tolerances the same size on the screen at any zoom: at zoom 2, 6 pixels are 3 units of the
 * scene.
 */
const inScene = (board: Board, pixels: number) => pixels / board.state.zoom;

/**
 * The last hit wins, so `settled` has to run from the bottom of the stack to the top.
 */
export const findTopmost = (board: Board, point: Point): DrawableElement | undefined =>
  board.settled.findLast((element) => isHit(element, point, inScene(board, REACH)));

/** A line or an arrow that is selected alone is held by its ends. */
function getLoneLine({ selected }: Board): PathElement | undefined {
  const [only] = selected;
  // A pen stroke has no two ends to hold, so it gets the four corners of a box like a shape.
  return only && selected.length === 1 && isPathElement(only) && only.type !== 'pen' ? only : undefined;
}

const getScenePoints = ({ x, y, points }: PathElement): Point[] => points.map((point) => [x + point[0], y + point[1]]);

/**
 * Undefined for an empty selection, since a box around nothing would have infinite sides, and for
 * a lone line, which shows its ends instead.
 */
export const getSelectionBox = (board: Board): Box | undefined =>
  board.selected.length === 0 || getLoneLine(board)
    ? undefined
    : grow(unite(board.selected), inScene(board, SELECTION_MARGIN));

/** Where the selection can be taken to resize it. */
export function getHandles(board: Board): Point[] {
  // The index of a handle is an index into the line's points here, and one into the corners of the
  // box below. `startMovingEnd` and `startResizing` count on these orders.
  const line = getLoneLine(board);
  if (line) return getScenePoints(line);
  const box = getSelectionBox(board);
  return box ? getCorners(box) : [];
}

/** The index among `getHandles`, or -1. */
export const findHandle = (board: Board, point: Point): number =>
  getHandles(board).findIndex((handle) => distance(handle, point) <= inScene(board, REACH + 1));

/**
 * Turns the way to the nearest multiple of 45 degrees and keeps its length: from [0, 0], the point
 * [3, 4] becomes about [3.54, 3.54].
 */
function snapToEighths(from: Point, to: Point): Point {
  const eighth = Math.PI / 4;
  const angle = Math.round(Math.atan2(to[1] - from[1], to[0] - from[0]) / eighth) * eighth;
  const length = distance(from, to);
  return [from[0] + Math.cos(angle) * length, from[1] + Math.sin(angle) * length];
}

/**
 * The longer side counts for both, each in its own direction: from [0, 0], the point [-30, 10]
 * becomes [-30, 30].
 */
function snapToSquare(from: Point, to: Point): Point {
  const side = Math.max(Math.abs(to[0] - from[0]), Math.abs(to[1] - from[1]));
  return [from[0] + (to[0] < from[0] ? -side : side), from[1] + (to[1] < from[1] ? -side : side)];
}

/** Keeps a click that trembles from being a drag. */
function afterThreshold(board: Board, start: Point, gesture: Gesture): Gesture {
  let isDragging = false;
  return {
    ...gesture,
    // `end` is passed on by the spread even when no drag began, so a wrapped gesture must cope
    // with an `end` that had no `move` before it.
    move(point, isConstrained) {
      // Once true it stays true, so a drag can come back to its start and still be followed.
      isDragging ||= distance(start, point) >= inScene(board, DRAG_THRESHOLD);
      if (isDragging) gesture.move(point, isConstrained);
    },
  };
}

export function startStroke(board: Board, start: Point): Gesture {
  const { color, strokeWidth } = board.state;
  const points = [start];
  // The stroke exists from the press on, so a click without a move leaves a single point.
  const stroke = board.add([{ type: 'pen', color, strokeWidth, ...placePath(points) }], { isDraft: true });
  return {
    move(point) {
      if (distance(points.at(-1) ?? start, point) < inScene(board, 1)) return;
      points.push(point);
      // The whole path is placed anew, because a point left of or above the others shifts the
      // corner that all points are counted from.
      board.change(stroke, () => placePath(points));
    },
    end: () => board.setDraft(undefined),
  };
}

export function startShape(board: Board, type: 'rectangle' | 'ellipse' | 'line' | 'arrow', start: Point): Gesture {
  const { color, fill, strokeWidth } = board.state;
  const place = (point: Point, isConstrained: boolean) =>
    type === 'line' || type === 'arrow'
      ? placePath([start, isConstrained ? snapToEighths(start, point) : point])
      : { fill, ...boxAround([start, isConstrained ? snapToSquare(start, point) : point]) };
  // Stays undefined until a move gives the shape a size. A mere click therefore adds nothing, and
  // `end` leaves the tool as it is.
  let shape: ReturnType<Board['add']> | undefined;
  return afterThreshold(board, start, {
    move(point, isConstrained) {
      const form = place(point, isConstrained);
      // Others would never hear of a shape without a size, and keep its last one.
      if (form.width === 0 && form.height === 0) return;
      if (shape) board.change(shape, () => form);
      else shape = board.add([{ type, color, strokeWidth, ...form }], { isDraft: true });
    },
    end() {
      board.setDraft(undefined);
      if (shape) board.setState({ tool: 'select', selectedElementIds: shape.map(({ id }) => id) });
    },
  });
}

export function startErasing(board: Board, start: Point): Gesture {
  let last = start;
  const move = (point: Point) => {
    const reach = inScene(board, REACH);
    // A quick hand leaves gaps between its events.
    const count = Math.ceil(distance(last, point) / reach) || 1;
    // Spots at most `reach` apart, the last on `point` itself: a way of 20 with a reach of 6 is
    // tested at 5, 10, 15 and 20. With no way at all, `|| 1` still tests one spot.
    const way = Array.from({ length: count }, (_, index): Point => {
      const share = (index + 1) / count;
      return [last[0] + (point[0] - last[0]) * share, last[1] + (point[1] - last[1]) * share];
    });
    last = point;
    const touched = board.settled.filter((element) => way.some((spot) => isHit(element, spot, reach)));
    board.change(touched, () => ({ isDeleted: true }));
  };
  // Erases what lies under the press without waiting for a move.
  move(start);
  return { move };
}

function startMoving(board: Board, start: Point): Gesture {
  // Read at the press. The shift below is the whole way since then, so it has to be added to these
  // positions and not to those of the last move.
  const originals = board.selected;
  return afterThreshold(board, start, {
    move: (point) =>
      board.change(originals, ({ x, y }) => ({ x: x + point[0] - start[0], y: y + point[1] - start[1] })),
  });
}

function startMovingEnd(board: Board, line: PathElement, handle: number): Gesture {
  const ends = getScenePoints(line);
  // A line has two ends, so `1 - handle` is the other one, from which the angle is snapped.
  const fixed = ends[1 - handle] ?? [line.x, line.y];
  return {
    move(point, isConstrained) {
      const form = placePath(ends.with(handle, isConstrained ? snapToEighths(fixed, point) : point));
      // A move that would put both ends on one spot is skipped, and the line keeps its last form.
      if (!isInvisiblySmallElement({ ...line, ...form })) board.change([line], () => form);
    },
  };
}

/** Texts and pictures keep their proportions, and so does all that is resized with them. */
function startResizing(board: Board, handle: number, start: Point): Gesture {
  const originals = board.selected;
  const corners = getCorners(unite(originals));
  // Two corners further on is the opposite one, which stays in place: holding corner 3 anchors
  // corner 1.
  const [held = start, anchor = start] = [corners[handle], corners[(handle + 2) % corners.length]];
  const isRigid = originals.some(({ type }) => type === 'text' || type === 'image');
  const getScale = (point: Point, axis: 0 | 1) => {
    const side = held[axis] - anchor[axis];
    // A side without length can't be scaled, and would divide by zero below.
    if (side === 0) return 1;
    // Uses how far the pointer went, since the handle lies a margin outside the corner: 50
    // outwards on a side of 100 gives 1.5. The lower limit, here 0.08, keeps the side from going
    // below 8 or turning over; a side already shorter than 8 can't shrink.
    return Math.max(1 + (point[axis] - start[axis]) / side, Math.min(1, SMALLEST_SIDE / Math.abs(side)));
  };
  return {
    move(point, isConstrained) {
      const [scaleX, scaleY] = [getScale(point, 0), getScale(point, 1)];
      const even = isRigid || isConstrained ? Math.max(scaleX, scaleY) : undefined;
      board.change(originals, (element) => stretch(element, anchor, even ?? scaleX, even ?? scaleY));
    },
  };
}

function startFraming(board: Board, start: Point, showFrame: (frame: Box | undefined) => void): Gesture {
  const kept = board.selected;
  return {
    move(point) {
      const frame = boxAround([start, point]);
      // An element counts only when its whole box is inside the frame.
      const framed = board.settled.filter((element) => getCorners(element).every((corner) => contains(frame, corner)));
      showFrame(frame);
      // Built from `kept` each time, so a frame that shrinks lets go of what it had caught. The
      // set keeps an element that is in both lists from appearing twice.
      board.select([...new Set([...kept, ...framed])]);
    },
    end: () => showFrame(undefined),
  };
}

/** What a press with the selection tool begins depends on what lies under it. */
export function startSelecting(
  board: Board,
  start: Point,
  { isAdding, showFrame }: { isAdding: boolean; showFrame: (frame: Box | undefined) => void },
): Gesture {
  // Handles come first, so that they can be held even where an element lies under them.
  const handle = findHandle(board, start);
  if (handle >= 0) {
    const line = getLoneLine(board);
    return afterThreshold(
      board,
      start,
      line ? startMovingEnd(board, line, handle) : startResizing(board, handle, start),
    );
  }

  const { selected } = board;
  const hit = findTopmost(board, start);
  if (hit) {
    // The selection must be settled before `startMoving` reads it. An element that was already
    // selected keeps the others selected, so they all move together.
    if (isAdding) board.select(selected.includes(hit) ? selected.filter((other) => other !== hit) : [...selected, hit]);
    else if (!selected.includes(hit)) board.select([hit]);
    return startMoving(board, start);
  }

  const box = getSelectionBox(board);
  if (box && !isAdding && contains(box, start)) return startMoving(board, start);
  // Has to come before `startFraming`, which keeps whatever is still selected.
  if (!isAdding) board.select([]);
  return startFraming(board, start, showFrame);
}
