/*
 * Connects keyboard, clipboard and page end to the editor. A key press is first checked against
 * the editor's state and whoever else may want it, then `findCommand` translates it into a
 * function, which runs after the browser's default has been prevented. Keys without a command pass
 * through untouched.
 */
import {
  bringToFront,
  chooseTool,
  deleteSelection,
  duplicateSelection,
  nudgeSelection,
  selectAll,
  sendToBack,
} from '../model/commands';
import type { Editor } from '../model/Editor';
import { ZOOM_STEP } from '../model/View';
import type { Tool } from '../scene/appState';
import type { Point } from '../scene/elements';
import { insertPictures } from './pictures';

export const TOOL_KEYS: Record<Tool, string> = {
  select: 'v',
  hand: 'h',
  pen: 'p',
  rectangle: 'r',
  ellipse: 'o',
  line: 'l',
  arrow: 'a',
  text: 't',
  eraser: 'e',
};

/**
 * The table above turned round, for finding a tool by its key. Two tools with the same key would
 * leave the later one alone reachable.
 */
const TOOLS_BY_KEY = new Map(Object.entries(TOOL_KEYS).map(([tool, key]) => [key, tool as Tool]));
const DIRECTIONS: Record<string, Point> = {
  arrowleft: [-1, 0],
  arrowright: [1, 0],
  arrowup: [0, -1],
  arrowdown: [0, 1],
};
const PAN_STEP = 40;
const LONG_NUDGE = 10;

const FIELDS = 'input, textarea, select, [contenteditable], [role="combobox"], [role="listbox"], [role="menu"]';
const DIALOGS = 'dialog[open], [role="dialog"], [role="alertdialog"]';

function isTakenElsewhere({ target, defaultPrevented }: Event): boolean {
  if (defaultPrevented || (target instanceof Element && target.closest(FIELDS))) return true;
  // A visible dialog anywhere on the page takes the keys, even if the focus is outside of it.
  return [...document.querySelectorAll(DIALOGS)].some((dialog) => dialog.checkVisibility({ visibilityProperty: true }));
}

/** On a keyboard without Latin letters the place of a key counts. */
const getKey = ({ key, code }: KeyboardEvent) =>
  (/^[^ -~]$/.test(key) && code.startsWith('Key') ? code.slice(3) : key).toLowerCase();

/** `isNear`: the focus is in the editor or nowhere. Keys that mean something to any control are taken only then. */
function findCommand({ board, view }: Editor, event: KeyboardEvent, isNear: boolean): (() => void) | undefined {
  // On a Russian layout the key at KeyZ gives 'я' and is read as 'z', so undo stays where the hand
  // expects it. Lower case also makes Shift+Z arrive as 'z'.
  const key = getKey(event);
  // This branch returns in every case, so Ctrl+P never chooses the pen and Ctrl with plus is left
  // to the browser's zoom.
  if (event.ctrlKey || event.metaKey) {
    if (key === 'z') return () => (event.shiftKey ? board.redo() : board.undo());
    if (key === 'y') return () => board.redo();
    if (key === 'd') return () => duplicateSelection(board);
    return key === 'a' && isNear ? () => selectAll(board) : undefined;
  }

  const direction = DIRECTIONS[key];
  if (direction && isNear) {
    const [x, y] = direction;
    // Shift+Left moves a selection by [-10, 0], and without Shift by [-1, 0]. Panning ignores
    // Shift and goes 40 at a time.
    const step = event.shiftKey ? LONG_NUDGE : 1;
    if (board.selected.length > 0) return () => nudgeSelection(board, [x * step, y * step]);
    return () => view.panBy(x * PAN_STEP, y * PAN_STEP);
  }
  if ((key === 'delete' || key === 'backspace') && isNear) return () => deleteSelection(board);
  // On many keyboards plus is Shift and '=', so both are taken and nobody has to hold Shift.
  if (key === '+' || key === '=') return () => view.zoomBy(ZOOM_STEP);
  if (key === '-') return () => view.zoomBy(1 / ZOOM_STEP);
  if (key === ']') return () => bringToFront(board);
  if (key === '[') return () => sendToBack(board);
  if (key === 'f') return () => view.fitContent();
  const tool = TOOLS_BY_KEY.get(key);
  // Gives undefined for an unknown key, which tells the caller to leave the event alone.
  return tool && (() => chooseTool(board, tool));
}

/** Hands keys, pasted pictures and the page's end to the editor, until the function that it gives is called. */
export function listenToPage(editor: Editor, root: HTMLElement): () => void {
  // Asked anew at each event, because loading and gestures begin and end while the listeners stay.
  const isBusy = () => editor.board.state.isLoading || editor.passing.isGesturing;

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.altKey || isBusy() || isTakenElsewhere(event)) return;
    // With nothing focused, the body is the target of key events.
    const isNear = event.target === document.body || (event.target instanceof Node && root.contains(event.target));
    const command = findCommand(editor, event, isNear);
    if (!command) return;
    event.preventDefault();
    command();
  };

  const onPaste = (event: ClipboardEvent) => {
    // Without a picture among the files the paste goes its usual way, and text can still be pasted
    // elsewhere.
    const pictures = [...(event.clipboardData?.files ?? [])].filter(({ type }) => type.startsWith('image/'));
    if (pictures.length === 0 || isBusy() || isTakenElsewhere(event)) return;
    event.preventDefault();
    insertPictures(editor, pictures);
  };

  // One signal removes the three listeners together. Without the call they would keep the editor
  // alive and reacting after its component is gone.
  const listening = new AbortController();
  const { signal } = listening;
  document.addEventListener('keydown', onKeyDown, { signal });
  document.addEventListener('paste', onPaste, { signal });
  window.addEventListener('pagehide', () => editor.leave(), { signal });
  return () => listening.abort();
}
