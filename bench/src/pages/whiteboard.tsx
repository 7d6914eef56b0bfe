/*
 * Puts a whiteboard with a chosen number of strokes on a fixed stage and moves it frame by frame.
 * The page shows either the editor or a bare SVG made from the editor's paths, so the board must
 * be shown before its copy. Whichever is shown sets how it is panned and cleared, which lets the
 * same panning run on both. Drawing needs the editor and a mouse that is already down.
 */
import { type EditorHandle, type SceneElement, WhiteboardEditor } from '@pelora/whiteboard-editor';
import { createRoot } from 'react-dom/client';

const POINTS = 30;
const COLUMNS = 50;
const MOUSE_POINTER_ID = 1;

/**
 * Strokes fill rows of 50, and the index shifts the sine, so neighbours differ in shape. Index 51
 * lands in column 1 of row 1, at x 16 and y 9.
 */
const createStroke = (_: unknown, index: number): SceneElement => ({
  id: `stroke-${index}`,
  type: 'pen',
  version: 1,
  isDeleted: false,
  updated: 1,
  layer: index,
  x: (index % COLUMNS) * 16,
  y: Math.floor(index / COLUMNS) * 9,
  width: POINTS * 2,
  height: 20,
  color: 'ink',
  strokeWidth: 1.5,
  points: Array.from({ length: POINTS }, (__, at) => [at * 2, 10 + 10 * Math.sin(index + at / 3)]),
});

const stage = document.body.appendChild(document.createElement('div'));
stage.style.cssText = 'position: relative; width: 760px; height: 340px';

const nextFrame = () => new Promise<number>(requestAnimationFrame);
const find = (selector: string) => stage.querySelector(selector)!;

async function eachFrame(count: number, act: (frame: number) => void = () => {}) {
  for (let frame = 0; frame < count; frame += 1) {
    act(frame);
    await nextFrame();
  }
}

let clear = () => {};
let panBy = (_pixels: number) => {};
let editor: EditorHandle | undefined;

async function showBoard(strokeCount: number) {
  clear();
  const root = createRoot(stage);
  const elements = Array.from({ length: strokeCount }, createStroke);
  root.render(<WhiteboardEditor initialData={{ elements }} onHandle={(handle) => (editor = handle)} />);
  clear = () => root.unmount();
  // The editor counts as ready once its surface exists and no status element is left.
  while (!stage.querySelector('[role="application"]') || stage.querySelector('[role="status"]')) await nextFrame();
  const surface = find('[role="application"]');
  panBy = (deltaX) => surface.dispatchEvent(new WheelEvent('wheel', { deltaX, cancelable: true }));
  await eachFrame(10);
}

/** The paths of the board that is shown, in an SVG that nothing but one attribute moves. */
async function showBareCopy() {
  // Read before clearing, as unmounting the editor takes the paths out of the document.
  const paths = find('svg g g').innerHTML;
  clear();
  stage.innerHTML = `<svg width="760" height="340"><g>${paths}</g></svg>`;
  clear = () => stage.replaceChildren();
  const group = find('g');
  let scroll = 0;
  // Positive pixels move the content left, as scrolling right does: the first step of 2 gives
  // translate(-2 0).
  panBy = (pixels) => group.setAttribute('transform', `translate(${(scroll -= pixels)} 0)`);
  await eachFrame(10);
}

/**
 * The second half undoes the first. Of 90 frames, 45 go 2 pixels one way and 45 go back, so an
 * even count ends where it began.
 */
const pan = (frameCount: number) => eachFrame(frameCount, (frame) => panBy(frame < frameCount / 2 ? 2 : -2));

/** Moves the mouse, which is down, once a frame. */
async function drawStroke(frameCount: number) {
  const surface = find('[role="application"]');
  await eachFrame(frameCount, (frame) => {
    // The stroke runs to the right in a wave: frame 0 is at 105, 170 and frame 89 has reached x
    // 550.
    const place = { clientX: 105 + frame * 5, clientY: 170 + 60 * Math.sin(frame / 8) };
    surface.dispatchEvent(new PointerEvent('pointermove', { pointerId: MOUSE_POINTER_ID, ...place }));
  });
  const points = editor?.getSceneElements().at(-1)?.points;
  // The newest element must hold at least one point per frame. Otherwise the moves did not reach
  // the editor, and the time would be that of doing nothing.
  if (!Array.isArray(points) || points.length < frameCount) throw new Error('The stroke was not drawn');
}

Object.assign(globalThis, { showBoard, showBareCopy, pan, drawStroke });
