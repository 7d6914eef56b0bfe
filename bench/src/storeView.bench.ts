// One change of a store's model until the document shows it, through presenter and component, against a component that
// observes the same model by itself.
import { launchBareBrowser, pause } from './kit/browser';
import { buildScriptPage } from './kit/pageScript';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';

const ROUNDS = 60;
const CHANGES_PER_ROUND = 2000;

declare function timeRound(changes: number): { plain: number; store: number };

export async function run(): Promise<Result[]> {
  const site = await serveSite({ '/': await buildScriptPage('storeView.tsx') });
  const browser = await launchBareBrowser(site.url);
  try {
    // oxlint-disable-next-line no-await-in-loop -- the page's script may still load
    while (!(await browser.page.run(() => 'timeRound' in globalThis))) await pause(50);
    const rounds: { plain: number; store: number }[] = [];
    // The first round lets the engine compile.
    for (let round = 0; round <= ROUNDS; round += 1) {
      // oxlint-disable-next-line no-await-in-loop -- one after another is the purpose
      const times = await browser.page.run((changes) => timeRound(changes), CHANGES_PER_ROUND);
      if (round > 0) rounds.push(times);
    }
    return [
      { label: 'plain observer', value: median(rounds.map(({ plain }) => plain)), unit: 'µs' },
      { label: 'store, presenter and observer', value: median(rounds.map(({ store }) => store)), unit: 'µs' },
      {
        label: 'store / plain',
        value: median(rounds.map(({ plain, store }) => store / plain)),
        unit: 'x',
        target: 1.2,
      },
    ];
  } finally {
    await browser.close();
    site.close();
  }
}
