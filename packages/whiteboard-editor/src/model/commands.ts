/*
 * Commands that act on the board's tool, style and selection. Those that change elements go
 * through changeSelection, and those that add them through addCopies; both close the history step,
 * so one undo takes back one command. The selection is read from the board, so it has to be set
 * before a command is called.
 */
import type { StoredAppState, Tool } from '../scene/appState';
import type { Changes, DrawableElement, Point, SceneFiles } from '../scene/elements';
import { getCenter, unite } from '../scene/geometry';
import { sortByLayer } from '../scene/reconcile';
import { withNewFileIds } from '../scene/serialize';
import type { Board } from './Board';

export type Style = Pick<StoredAppState, 'color' | 'fill' | 'strokeWidth'>;

const DUPLICATE_OFFSET = 16;

/** One step of the history, on all that is selected. */
function changeSelection(board: Board, getChanges: (element: DrawableElement, index: number) => Changes) {
  board.change(getStackedSelection(board), getChanges);
  board.history.closeStep();
}

function addCopies(board: Board, elements: readonly DrawableElement[], [byX, byY]: Point) {
  const added = board.add(elements.map((element) => ({ ...element, x: element.x + byX, y: element.y + byY })));
  board.history.closeStep();
  // Uses the ids of the added elements, so the copies are selected and not their sources.
  board.setState({ tool: 'select', selectedElementIds: added.map(({ id }) => id) });
}

/**
 * From the lowest to the highest, which the layer commands need: they hand out layers by index.
 */
export const getStackedSelection = (board: Board): DrawableElement[] =>
  board.findAllShown(sortByLayer(board.selected).map(({ id }) => id));

export function chooseTool(board: Board, tool: Tool): void {
  // A drawing tool drops the selection, while selecting and panning keep it.
  board.setState(tool === 'select' || tool === 'hand' ? { tool } : { tool, selectedElementIds: [] });
}

/** For what is drawn next, and for those selected elements that have such a field. */
export function chooseStyle(board: Board, style: Partial<Style>): void {
  board.setState(style);
  changeSelection(board, (element) => Object.fromEntries(Object.entries(style).filter(([name]) => name in element)));
}

export function selectAll(board: Board): void {
  chooseTool(board, 'select');
  board.select(board.shown);
}

export function deleteSelection(board: Board): void {
  // Elements are marked, not removed, so undoing can bring them back. The selection is emptied
  // afterwards, as this step still needs it.
  changeSelection(board, () => ({ isDeleted: true }));
  board.select([]);
}

export function duplicateSelection(board: Board): void {
  if (board.selected.length > 0) addCopies(board, getStackedSelection(board), [DUPLICATE_OFFSET, DUPLICATE_OFFSET]);
}

export function nudgeSelection(board: Board, [byX, byY]: Point): void {
  changeSelection(board, ({ x, y }) => ({ x: x + byX, y: y + byY }));
}

export function bringToFront(board: Board): void {
  // With 2 as the top layer, two selected elements get 3 and 4 and keep their order among
  // themselves.
  const first = board.topLayer + 1;
  changeSelection(board, (_, index) => ({ layer: first + index }));
}

export function sendToBack(board: Board): void {
  // With 0 as the bottom layer, two selected elements get -2 and -1, just below all others.
  const first = board.bottomLayer - board.selected.length;
  changeSelection(board, (_, index) => ({ layer: first + index }));
}

/** An empty address takes the link off. One without a scheme, "example.org", gets https. */
export function linkSelection(board: Board, address: string): void {
  const typed = address.trim();
  // A colon followed by a digit is taken for a port, so host:8080 has no scheme, while
  // mailto:someone has one. An address that starts with a slash is also left as typed.
  const hasScheme = /^[a-z][a-z\d+.-]*:(?!\d)/i.test(typed);
  const link = hasScheme || typed.startsWith('/') ? typed : `https://${typed}`;
  changeSelection(board, () => ({ link: typed === '' ? null : link }));
}

/** Inserts copies around `center`, and selects them. Their pictures get new file ids. */
export function insertElements(
  board: Board,
  source: { elements: readonly DrawableElement[]; files: SceneFiles },
  center: Point,
): void {
  const { elements, files } = withNewFileIds(source.elements, source.files);
  // The elements move as one group: if their common centre is 50, 50 and the target 200, 100, each
  // shifts by 150, 50.
  const [x, y] = getCenter(unite(elements));
  // The files go in first, so that no copy refers to one the board has yet to receive.
  board.addFiles(Object.values(files));
  addCopies(board, elements, [center[0] - x, center[1] - y]);
}
