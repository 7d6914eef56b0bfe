// Blurring a camera's background on the computer's software renderer, against the parts that no blurring can do without:
// its draws with pictures that are already there, and the model. All three take turns in one page.
import { launchBareBrowser, pause } from './kit/browser';
import { serveBuiltPage } from './kit/builtPage';
import { loadBetween, readUsage } from './kit/processes';
import { median, type Result } from './kit/result';

const ROUNDS = 20;
/**
 * Each part gets its own number of frames in a round. The 3,000 frames in the labels below are
 * those of the blur, 20 kept rounds of 150. The same rounds also run 600 draws and 1,200 frames of
 * the model.
 */
const FRAMES_PER_ROUND = { blur: 150, draws: 30, model: 60 };

type Part = keyof typeof FRAMES_PER_ROUND;
declare function runFrames(part: Part, frames: number): Promise<void>;
declare function getMostInFlight(): number;

export async function run(): Promise<Result[]> {
  const site = await serveBuiltPage('backgroundBlur.ts');
  const browser = await launchBareBrowser(site.url, ['--use-angle=swiftshader', '--enable-unsafe-swiftshader']);
  const { page } = browser;

  // The load is a percentage over the time between the two readings, so it is turned back into
  // milliseconds and shared among the frames. A load of 50 % over 3,000 ms is 1,500 ms of CPU, or
  // 10 ms a frame for 150 frames.
  async function measure(part: Part): Promise<number> {
    const frames = FRAMES_PER_ROUND[part];
    const before = readUsage(browser.pid);
    await page.run((name, count) => runFrames(name, count), part, frames);
    const after = readUsage(browser.pid);
    return ((loadBetween(before, after) / 100) * (after.at - before.at)) / frames;
  }
  const readMemory = async () => ({ heap: (await page.heap()) / 2 ** 20, all: readUsage(browser.pid).memory });

  try {
    // The browser is handed over once the address is right, which can be before the module has run
    // and set its globals.
    while (!(await page.run(() => 'runFrames' in globalThis))) await pause(50);
    const rounds: Record<Part, number>[] = [];
    let start = await readMemory();
    for (let round = 0; round <= ROUNDS; round += 1) {
      // The parts must run one after another, as a reading belongs to the whole browser and cannot
      // tell them apart.
      const times = { blur: await measure('blur'), draws: await measure('draws'), model: await measure('model') };
      // The first round loads the runtime and lets the engine compile.
      if (round === 0) start = await readMemory();
      else rounds.push(times);
    }
    const end = await readMemory();
    return [
      { label: 'draws alone, CPU a frame', value: median(rounds.map(({ draws }) => draws)), unit: 'ms' },
      { label: 'model alone, CPU a frame', value: median(rounds.map(({ model }) => model)), unit: 'ms' },
      { label: 'blur, CPU a frame', value: median(rounds.map(({ blur }) => blur)), unit: 'ms' },
      {
        label: 'blur / draws and model',
        value: median(rounds.map(({ blur, draws, model }) => blur / (draws + model))),
        unit: 'x',
        target: 1.3,
      },
      { label: 'most frames in flight', value: await page.run(() => getMostInFlight()), unit: '', target: 1 },
      { label: 'heap growth in 3,000 frames', value: end.heap - start.heap, unit: 'MB', target: 1 },
      { label: 'memory growth in 3,000 frames', value: end.all - start.all, unit: 'MB' },
    ];
  } finally {
    await browser.close();
    site.close();
  }
}
