// How often the settings are written when they change many times in a row, as while a divider is dragged.
import { launchBareBrowser, pause } from './kit/browser';
import { serveBuiltPage } from './kit/builtPage';
import type { Result } from './kit/result';

const CHANGES = 500;

declare function countWrites(changes: number): Promise<number>;

export async function run(): Promise<Result[]> {
  const site = await serveBuiltPage('application.ts');
  const browser = await launchBareBrowser(site.url);
  const { page } = browser;
  try {
    while (!(await page.run(() => performance.getEntriesByName('ready').length > 0))) await pause(50);
    const writes = await page.run((changes) => countWrites(changes), CHANGES);
    return [{ label: `${CHANGES} quick changes`, value: writes, unit: 'writes', target: 1 }];
  } finally {
    await browser.close();
    site.close();
  }
}
