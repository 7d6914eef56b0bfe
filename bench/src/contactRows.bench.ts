// A list of 1,000 contacts, drawn in slices: how long the page is busy until it can be seen, and whether it scrolls at the
// rate of the display.
import { launchBareBrowser } from './kit/browser';
import { buildScriptPage } from './kit/pageScript';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';

const ROUNDS = 20;

declare function showContacts(): Promise<void>;
declare function hideContacts(): void;
declare function timeScrolling(): Promise<{ resting: number; scrolling: number }>;

export async function run(): Promise<Result[]> {
  const site = await serveSite({ '/': await buildScriptPage('contactRows.tsx') });
  const browser = await launchBareBrowser(site.url);
  const { page } = browser;
  try {
    const busyTimes: number[] = [];
    // The first round lets the engine compile.
    for (let round = 0; round <= ROUNDS; round += 1) {
      // oxlint-disable no-await-in-loop -- one after another is the purpose
      const before = await page.busy();
      await page.run(() => showContacts());
      if (round > 0) busyTimes.push((await page.busy()) - before);
      if (round < ROUNDS) await page.run(() => hideContacts());
      // oxlint-enable no-await-in-loop
    }
    const { resting, scrolling } = await page.run(() => timeScrolling());
    return [
      // All tasks together: no single one is longer.
      { label: 'busy until the list is seen', value: median(busyTimes), unit: 'ms', target: 50 },
      { label: 'a frame of a page at rest', value: resting, unit: 'ms' },
      { label: 'a frame while scrolling / at rest', value: scrolling / resting, unit: 'x', target: 1.05 },
    ];
  } finally {
    await browser.close();
    site.close();
  }
}
