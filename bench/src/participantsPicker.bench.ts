// The picker of participants over an address book of 10,000 entries: how long the page is busy with its opening and with
// each key of a search, against a plain page that filters the same list and draws ten rows.
import { type BarePage, launchBareBrowser } from './kit/browser';
import { buildScriptPage } from './kit/pageScript';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';

const ROUNDS = 7;
/** The first key matches everything, the last one entry. */
const TYPED = '107123';

declare function showPicker(): Promise<void>;
declare function showPlain(): Promise<void>;
declare function shows(text: string): Promise<void>;
declare function takeLongTasks(): number;
declare function hide(): void;

// oxlint-disable no-await-in-loop -- one after another is the purpose

async function measure(page: BarePage, show: () => Promise<void>) {
  await page.run(() => takeLongTasks());
  const atStart = await page.busy();
  await page.run(show);
  const opening = (await page.busy()) - atStart;
  await page.run(() => document.querySelector('input')!.focus());
  const beforeKeys = await page.busy();
  for (const text of TYPED) {
    await page.send('Input.insertText', { text });
    await page.run(() => shows('Person 1'));
  }
  const key = ((await page.busy()) - beforeKeys) / TYPED.length;
  await page.run((text) => shows(text), `Person ${TYPED}`);
  const longTasks = await page.run(() => takeLongTasks());
  await page.run(() => hide());
  return { opening, key, longTasks };
}

export async function run(): Promise<Result[]> {
  const site = await serveSite({ '/': await buildScriptPage('participantsPicker.tsx') });
  const browser = await launchBareBrowser(site.url, ['--window-size=1280,900']);
  const { page } = browser;
  try {
    while (!(await page.run(() => typeof hide === 'function'))) await page.busy();
    const rounds = [];
    for (let round = 0; round <= ROUNDS; round += 1)
      rounds.push({ picker: await measure(page, () => showPicker()), plain: await measure(page, () => showPlain()) });
    // The first round lets the engine compile.
    const counted = rounds.slice(1);
    const of = (side: 'picker' | 'plain', figure: 'opening' | 'key' | 'longTasks') =>
      median(counted.map((round) => round[side][figure]));
    return [
      { label: 'plain page: opening', value: of('plain', 'opening'), unit: 'ms' },
      { label: 'opening / plain', value: of('picker', 'opening') / of('plain', 'opening'), unit: 'x', target: 3 },
      { label: 'plain page: a key of the search', value: of('plain', 'key'), unit: 'ms' },
      { label: 'a key of the search / plain', value: of('picker', 'key') / of('plain', 'key'), unit: 'x', target: 3 },
      { label: 'tasks over 50 ms', value: of('picker', 'longTasks'), unit: '', target: 0 },
    ];
  } finally {
    await browser.close();
    site.close();
  }
}
