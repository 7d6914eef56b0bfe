// An address book of 10,000 entries: how long the page is busy until a group of 1,000 can be seen, and with each key of a
// search, against a plain page that does the same.
import { type BarePage, launchBareBrowser } from './kit/browser';
import { buildScriptPage } from './kit/pageScript';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';

/**
 * One more round than this is run, and the first is dropped, so each median is taken over 7
 * figures.
 */
const ROUNDS = 7;
/** The first key matches everything, the last one entry. */
const TYPED = '107123';

/**
 * These live in the page's own script and are declared here for the types. Functions given to
 * `page.run` are carried out in the page, where the names exist.
 */
declare function showPanel(): Promise<void>;
declare function showPlain(): Promise<void>;
declare function showDialSearch(): Promise<void>;
declare function shows(text: string): Promise<void>;
declare function takeLongTasks(): number;
declare function hide(): void;

// oxlint-disable no-await-in-loop -- one after another is the purpose

async function measure(page: BarePage, show: () => Promise<void>) {
  // `busy` gives a running total, so the difference before and after is the time the page worked,
  // without the time it waited.
  const timed = async (work: () => Promise<unknown>) => {
    const before = await page.busy();
    await work();
    return (await page.busy()) - before;
  };
  const load = await timed(() => page.run(show));
  await page.run(() => document.querySelector('input')!.focus());
  // Takes away the long tasks of the loading, so that the count below belongs to the search alone.
  await page.run(() => takeLongTasks());
  let keys = 0;
  for (const [position, text] of TYPED.split('').entries()) {
    // For the keys at positions 0 to 4 it waits for "Person 1", and at position 5, the last, for
    // "Person 107123".
    const firstMatch = position < TYPED.length - 1 ? 'Person 1' : `Person ${TYPED}`;
    keys += await timed(async () => {
      await page.send('Input.insertText', { text });
      // The text is passed as an argument because a function that runs in the page can't see the
      // variables here.
      await page.run((expected) => shows(expected), firstMatch);
    });
  }
  const longTasks = await page.run(() => takeLongTasks());
  await page.run(() => hide());
  // The time for a key is the mean of all six, while `longTasks` covers the whole search.
  return { load, key: keys / TYPED.length, longTasks };
}

export async function run(): Promise<Result[]> {
  const site = await serveSite({ '/': await buildScriptPage('addressBook.tsx') });
  const browser = await launchBareBrowser(site.url, ['--window-size=1280,900']);
  const { page } = browser;
  try {
    // The page's script may not have run yet, and `typeof` doesn't throw for a name that isn't
    // there.
    while (!(await page.run(() => typeof hide === 'function'))) await page.busy();
    const rounds = [];
    for (let round = 0; round <= ROUNDS; round += 1) {
      // The three sides take turns within a round, so a machine that slows down over time affects
      // them alike.
      rounds.push({
        panel: await measure(page, () => showPanel()),
        plain: await measure(page, () => showPlain()),
        dial: await measure(page, () => showDialSearch()),
      });
    }
    // The first round lets the engine compile.
    const counted = rounds.slice(1);
    // The ratios below divide two such medians: 30 ms for the panel and 12 ms for the plain page
    // would give 2.5.
    const of = (side: 'panel' | 'plain' | 'dial', figure: 'load' | 'key' | 'longTasks') =>
      median(counted.map((round) => round[side][figure]));
    return [
      { label: 'plain page: answers to painted tree', value: of('plain', 'load'), unit: 'ms' },
      {
        label: 'answers to painted tree / plain',
        value: of('panel', 'load') / of('plain', 'load'),
        unit: 'x',
        target: 3,
      },
      { label: 'plain page: a key of the search', value: of('plain', 'key'), unit: 'ms' },
      { label: 'a key of the search / plain', value: of('panel', 'key') / of('plain', 'key'), unit: 'x', target: 3 },
      { label: 'tasks over 50 ms in a search', value: of('panel', 'longTasks'), unit: '', target: 0 },
      { label: "tasks over 50 ms in the dial field's search", value: of('dial', 'longTasks'), unit: '', target: 0 },
    ];
  } finally {
    // Reached after a failed measurement too, so neither the browser nor the site is left running.
    await browser.close();
    site.close();
  }
}
