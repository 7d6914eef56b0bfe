// From the page's first script to the started application, against the same page that only loads the same code.
import { launchBareBrowser } from './kit/browser';
import { serveBuiltPage } from './kit/builtPage';
import { median, type Result } from './kit/result';

const ROUNDS = 30;

export async function run(): Promise<Result[]> {
  const site = await serveBuiltPage('application.ts');
  const browser = await launchBareBrowser(site.url);
  const { page } = browser;

  /** Loads the page anew and gives the time until it is ready. */
  async function load(path: string): Promise<number> {
    await page.send('Page.navigate', { url: site.url + path });
    return page.run(async () => {
      while (performance.getEntriesByName('ready').length === 0) await new Promise((resolve) => setTimeout(resolve, 5));
      const [navigation] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
      return performance.getEntriesByName('ready')[0]!.startTime - navigation!.responseEnd;
    });
  }

  try {
    const rounds: { loaded: number; started: number }[] = [];
    // The first round fills the caches.
    for (let round = 0; round <= ROUNDS; round += 1) {
      const times = { loaded: await load('/?idle'), started: await load('/') };
      if (round > 0) rounds.push(times);
    }
    return [
      { label: 'code loaded', value: median(rounds.map(({ loaded }) => loaded)), unit: 'ms' },
      { label: 'application started', value: median(rounds.map(({ started }) => started)), unit: 'ms' },
      {
        label: 'started / loaded',
        value: median(rounds.map(({ loaded, started }) => started / loaded)),
        unit: 'x',
        target: 1.5,
      },
    ];
  } finally {
    await browser.close();
    site.close();
  }
}
