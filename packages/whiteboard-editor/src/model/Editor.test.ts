import { describe, expect, test, vi } from 'vitest';

import type { InitialData, WhiteboardEditorProps } from '../port';
import { type Changes, getSceneVersion, type Point, type SceneElement, withChanges } from '../scene/elements';
import { reconcileElements } from '../scene/reconcile';
import { createRectangle } from '../testing/elements';
import {
  bringToFront,
  chooseStyle,
  chooseTool,
  deleteSelection,
  duplicateSelection,
  linkSelection,
  sendToBack,
} from './commands';
import { Editor } from './Editor';
import { Library } from './Library';

/**
 * Ten pixels for each character, so "Hello" is 50 wide and an empty text has width 0 but still the
 * height of its line.
 */
const measureText = (text: string, fontSize: number) => ({ width: text.length * 10, height: fontSize });

/**
 * The view starts at 800 by 400. As props are spread last, an initialData among them would replace
 * the elements given here.
 */
async function openEditor(elements: SceneElement[] = [], props: WhiteboardEditorProps = {}) {
  const editor = new Editor({ initialData: { elements }, ...props }, measureText);
  await editor.open();
  editor.view.resize(800, 400);
  const { board, handle } = editor;
  // With one point there is no move at all, so drag([50, 50]) is a plain click.
  const drag = (from: Point, ...way: Point[]) => {
    editor.press(from);
    for (const point of way) editor.move(point);
    editor.release();
  };
  // Plays another user: the change goes through reconciling and the handle, so it raises the
  // version but makes no step in this user's history.
  const changeRemotely = (id: string, changes: Changes) =>
    handle.updateScene({ elements: reconcileElements(board.elements, [withChanges(board.find(id)!, changes)]) });
  // An empty board keeps its starting tool, which is the pen that the stroke test draws with.
  if (elements.length > 0) chooseTool(board, 'select');
  return { editor, board, handle, drag, changeRemotely };
}

test('a stroke is reported at once as it grows, and leaves the settled scene alone', async () => {
  const versions: number[] = [];
  const { editor, board } = await openEditor([], { onChange: (elements) => versions.push(getSceneVersion(elements)) });
  // Opening has already reported the scene, and those versions would stand before the stroke's.
  versions.length = 0;
  editor.press([10, 10]);
  editor.move([30, 5]);
  editor.move([50, 40]);
  expect([versions, board.settled]).toEqual([[1, 2, 3], []]);
  editor.release();
  // The box spans all three points: x from 10 to 50 and y from 5 to 40, hence 40 by 35.
  expect(board.settled).toMatchObject([{ type: 'pen', x: 10, y: 5, width: 40, height: 35 }]);
});

test('nothing is reported or unloaded while loading, and what came meanwhile is kept', async () => {
  const [onChange, onUnload] = [vi.fn(), vi.fn()];
  // Resolving by hand lets the test act while the editor is still loading.
  let start!: (data: InitialData) => void;
  const initialData = new Promise<InitialData>((resolve) => (start = resolve));
  const editor = new Editor({ initialData, onChange, onUnload }, measureText);
  const opening = editor.open();
  editor.handle.updateScene({ elements: [createRectangle('a', { version: 2 })] });
  await editor.unload();
  expect([onChange.mock.calls, onUnload.mock.calls]).toEqual([[], []]);

  start({ elements: [createRectangle('a'), createRectangle('b', { x: 5000 })], scrollToContent: true });
  await opening;
  // The update made during loading has version 2 and wins over version 1 from the initial data,
  // while b is simply added.
  expect(onChange.mock.lastCall?.[0]).toMatchObject([{ id: 'a', version: 2 }, { id: 'b' }]);
  editor.view.resize(800, 400);
  // The fit was asked for before the view had a size, so it happens in resize. The content spans x
  // from 0 to 5100 and y from 0 to 100, whose centre is 2550 and 50.
  expect(editor.view.center).toEqual([expect.closeTo(2550), expect.closeTo(50)]);
});

test('a shape is drawn in any direction at any zoom, and a click draws none', async () => {
  const { editor, board, drag } = await openEditor();
  // Anchored at the corner, the scroll stays at 0, so at zoom 2 each scene coordinate is half the
  // screen's: the drag from 200, 100 to 100, 40 covers x 50 to 100 and y 20 to 50.
  editor.view.zoomBy(2, [0, 0]);
  chooseTool(board, 'ellipse');
  drag([5, 5], [6, 5]);
  drag([200, 100], [100, 40]);
  expect(board.elements).toMatchObject([{ type: 'ellipse', x: 50, y: 20, width: 50, height: 30 }]);
  expect(board.selected).toEqual(board.elements);
});

test('a frame selects, a drag moves, a corner resizes, and unknown fields survive', async () => {
  const { board, drag } = await openEditor([
    createRectangle('a', { future: [1] }),
    createRectangle('b', { x: 200 }),
    createRectangle('far', { x: 290, width: 300, y: 0, fill: 'none', layer: 0 }),
  ]);
  // The frame holds a and b whole but far, which reaches from 290 to 590, just in part, so far is
  // not selected.
  drag([-20, -20], [320, 120]);
  drag([50, 50], [60, 70]);
  // After the move the selection spans 300 by 100 from 10, 20, with its corner at 310, 120.
  // Pulling that corner by 300, 100 doubles both sides: b, 200 from the left edge, lands at 10 +
  // 400.
  drag([316, 126], [616, 226]);
  expect(board.selected).toMatchObject([
    { x: 10, y: 20, width: 200, height: 200, future: [1] },
    { x: 410, y: 20, width: 200, height: 200 },
  ]);
  expect(board.find('far')?.version).toBe(1);
});

test('a quick eraser takes what it crosses, and nothing that only surrounds it', async () => {
  const { board, drag } = await openEditor([
    createRectangle('line', {
      type: 'line',
      x: 50,
      width: 0,
      points: [
        [0, 0],
        [0, 100],
      ],
    }),
    createRectangle('frame', { fill: 'none' }),
  ]);
  chooseTool(board, 'eraser');
  // One single move jumps over the line at x 50, so neither point touches it; the way between them
  // has to count.
  drag([20, 50], [80, 50]);
  expect(board.shown.map(({ id }) => id)).toEqual(['frame']);
});

test('copies lie on top, and the stack changes by records alone', async () => {
  const { board } = await openEditor([createRectangle('a'), createRectangle('b', { layer: 2 })]);
  // Reversing the elements first shows that the order follows from the records and not from their
  // places in the array.
  const getOrder = () =>
    reconcileElements([], board.elements.toReversed()).map(({ id }) => (id.length > 1 ? 'copy' : id));
  board.select([board.find('a')!]);
  duplicateSelection(board);
  expect(getOrder()).toEqual(['a', 'b', 'copy']);
  // Duplicating has left the copy selected, so the copy is what goes to the back.
  sendToBack(board);
  board.select([board.find('a')!]);
  bringToFront(board);
  expect(getOrder()).toEqual(['copy', 'b', 'a']);
});

// In the first address the colon precedes a port, not the rest of a scheme. The old link on the
// element makes the empty address prove a removal.
test.each([
  ['example.org:8080/a', 'https://example.org:8080/a'],
  [' http://example.org ', 'http://example.org'],
  ['ftp://example.org', 'ftp://example.org'],
  ['', null],
])('the address "%s" becomes the link %s', async (address, link) => {
  const { board } = await openEditor([createRectangle('a', { link: 'https://old.example' })]);
  board.select(board.shown);
  linkSelection(board, address);
  expect(board.find('a')?.link).toBe(link);
});

describe('undo', () => {
  test('takes back own steps with higher versions, and keeps what others did', async () => {
    const { board, drag, changeRemotely } = await openEditor([createRectangle('a')]);
    drag([50, 50], [60, 50], [80, 50]);
    changeRemotely('a', { color: 'red' });
    deleteSelection(board);
    board.undo();
    board.undo();
    // The two moves give versions 2 and 3, the remote colour 4, the deletion 5, and each undo one
    // more. Red survives because the undone step holds no colour.
    expect(board.find('a')).toMatchObject({ x: 0, color: 'red', isDeleted: false, version: 7 });
    expect(board.history.canUndo).toBe(false);
    board.redo();
    expect(board.find('a')).toMatchObject({ x: 30, color: 'red', version: 8 });
  });

  test('passes over a step that somebody else has overwritten', async () => {
    const { board, drag, changeRemotely } = await openEditor([createRectangle('a')]);
    drag([50, 50]);
    chooseStyle(board, { color: 'blue' });
    drag([50, 50], [80, 50]);
    changeRemotely('a', { x: 500 });
    board.undo();
    // The move expects its own x of 30, finds 500 and is dropped, so the same undo goes on to the
    // colour step.
    expect(board.find('a')).toMatchObject({ x: 500, color: 'ink' });
  });

  test('brings back a text that was emptied, and knows nothing of one never typed', async () => {
    const { editor, board } = await openEditor();
    editor.startTyping([0, 0]);
    editor.finishTyping();
    // Creating and deleting fall into one step that starts and ends deleted, and closeStep drops a
    // step without a difference.
    expect([board.shown, board.history.canUndo]).toEqual([[], false]);
    for (const text of ['Hello', '']) {
      // The second round hits the text made in the first, and so empties it instead of beginning
      // another.
      editor.startTyping([5, 0]);
      editor.type(text);
      editor.finishTyping();
    }
    expect(board.shown).toEqual([]);
    board.undo();
    expect(board.shown).toMatchObject([{ text: 'Hello', width: 50 }]);
  });
});

test('following lasts through the other’s moves, and ends with an own move or when the other leaves', async () => {
  const { editor, handle } = await openEditor();
  const changes: string[] = [];
  handle.onUserFollow(({ socketId, isFollowing }) => changes.push(`${socketId} ${isFollowing}`));
  editor.view.follow('anna');
  // 400 by 200 fits into 800 by 400 at zoom 2 exactly, so the visible bounds equal those asked
  // for. The call with NaN after it must change nothing.
  handle.zoomToBounds([100, 100, 500, 300]);
  handle.zoomToBounds([0, 0, Number.NaN, 1]);
  expect([handle.getVisibleSceneBounds(), changes]).toEqual([[100, 100, 500, 300], ['anna true']]);
  editor.view.panBy(1, 0);
  editor.view.follow('ben');
  handle.updateScene({ collaborators: new Map([['anna', {}]]) });
  expect(changes).toEqual(['anna true', 'anna false', 'ben true', 'ben false']);
});

test('the library takes over an older one only once that is stored, and keeps items that it can not read', async () => {
  const item = { id: 'old', elements: [createRectangle('a')] };
  let stored: unknown = { libraryItems: [{ id: 'future' }] };
  // The first save fails and later ones store, which gives the takeover one failed try and one
  // good one.
  const save = vi.fn(async (data: unknown) => void (stored = data)).mockRejectedValueOnce(new Error('Full'));
  const legacy = { load: () => ({ libraryItems: [item] }), clear: vi.fn() };
  const onFailure = vi.fn();
  const library = new Library({ load: async () => stored, save }, onFailure);
  await library.load(legacy);
  expect([onFailure.mock.calls.length, legacy.clear.mock.calls.length]).toEqual([1, 0]);
  await library.load(legacy);
  expect([library.items.map(({ id }) => id), legacy.clear.mock.calls.length]).toEqual([['old'], 1]);
  await library.remove('old');
  expect(stored).toEqual({ libraryItems: [{ id: 'future' }] });
});
