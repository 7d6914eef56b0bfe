// What it costs to take the noise out of a microphone: the same sound rendered with and without the worklet.
import { launchBareBrowser, pause } from './kit/browser';
import { serveBuiltPage } from './kit/builtPage';
import { loadBetween, readUsage } from './kit/processes';
import { median, type Result } from './kit/result';

const ROUNDS = 7;
/** So long that setting the worklet up, which happens once a call, counts for little. */
const SECONDS = 60;

declare function render(seconds: number, isDenoised: boolean): Promise<void>;

export async function run(): Promise<Result[]> {
  const site = await serveBuiltPage('noiseSuppression.ts');
  const browser = await launchBareBrowser(site.url);
  const { page } = browser;

  /** Processor time as a share of the time that the sound takes to play, in per cent of one core. */
  async function measure(isDenoised: boolean): Promise<number> {
    const before = readUsage(browser.pid);
    await page.run((seconds, withWorklet) => render(seconds, withWorklet), SECONDS, isDenoised);
    const after = readUsage(browser.pid);
    return (loadBetween(before, after) * (after.at - before.at)) / 1000 / SECONDS;
  }

  try {
    while (!(await page.run(() => 'render' in globalThis))) await pause(50);
    const rounds: { bare: number; denoised: number }[] = [];
    // The first round lets the engine compile.
    for (let round = 0; round <= ROUNDS; round += 1) {
      const loads = { bare: await measure(false), denoised: await measure(true) };
      if (round > 0) rounds.push(loads);
    }
    return [
      { label: 'sound alone', value: median(rounds.map(({ bare }) => bare)), unit: '% of a core' },
      {
        label: 'noise suppression',
        value: median(rounds.map(({ bare, denoised }) => denoised - bare)),
        unit: '% of a core',
        target: 5,
      },
    ];
  } finally {
    await browser.close();
    site.close();
  }
}
