// The whiteboard's editor with 2,000 strokes: the main thread's time for a frame while the board is panned, against a bare
// SVG with the same paths, and while one more stroke is drawn, against the same stroke on an empty board.
import { type BarePage, launchBareBrowser, pause } from './kit/browser';
import { buildScriptPage } from './kit/pageScript';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';

const STROKES = 2000;
const ROUNDS = 5;
const FRAMES = 90;

declare function showBoard(strokeCount: number): Promise<void>;
declare function showBareCopy(): Promise<void>;
declare function pan(frameCount: number): Promise<void>;
declare function drawStroke(frameCount: number): Promise<void>;

async function timeFrame(page: BarePage, act: () => Promise<void>): Promise<number> {
  const before = await page.busy();
  await act();
  return ((await page.busy()) - before) / FRAMES;
}

const timePanning = (page: BarePage) => timeFrame(page, () => page.run((count) => pan(count), FRAMES));

/** Pressed and released by the browser's own mouse, as only a real pointer can be captured. Both count into the time. */
function timeDrawing(page: BarePage) {
  const mouse = (type: string) =>
    page.send('Input.dispatchMouseEvent', { type, x: 100, y: 170, button: 'left', clickCount: 1 });
  return timeFrame(page, async () => {
    await mouse('mousePressed');
    await page.run((count) => drawStroke(count), FRAMES);
    await mouse('mouseReleased');
    await page.run(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))));
  });
}

async function playRound(page: BarePage) {
  await page.run(() => showBoard(0));
  const drawingOnEmpty = await timeDrawing(page);
  await page.run((count) => showBoard(count), STROKES);
  const drawing = await timeDrawing(page);
  const panning = await timePanning(page);
  await page.run(() => showBareCopy());
  return { drawingOnEmpty, drawing, panning, barePanning: await timePanning(page) };
}

export async function run(): Promise<Result[]> {
  const site = await serveSite({ '/': await buildScriptPage('whiteboard.tsx') });
  const browser = await launchBareBrowser(site.url);
  try {
    // oxlint-disable-next-line no-await-in-loop -- waiting is the purpose
    while (!(await browser.page.run(() => document.readyState === 'complete'))) await pause(50);
    const rounds: Awaited<ReturnType<typeof playRound>>[] = [];
    // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
    for (let round = 0; round <= ROUNDS; round += 1) rounds.push(await playRound(browser.page));
    // The first round lets the engine compile.
    const of = (name: keyof (typeof rounds)[number]) => median(rounds.slice(1).map((round) => round[name]));
    return [
      { label: 'a frame of panning a bare SVG', value: of('barePanning'), unit: 'ms' },
      { label: 'panning the board / the bare SVG', value: of('panning') / of('barePanning'), unit: 'x', target: 1.5 },
      { label: 'a frame of drawing on an empty board', value: of('drawingOnEmpty'), unit: 'ms' },
      {
        label: 'drawing on the full / the empty board',
        value: of('drawing') / of('drawingOnEmpty'),
        unit: 'x',
        target: 2,
      },
    ];
  } finally {
    await browser.close();
    site.close();
  }
}
