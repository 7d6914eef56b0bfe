// The moderator's panel on 1,000 participants of whom 20 change, against the barest page that shows them all. Each polls a
// room of its own, and the two rooms go through the same lists.
import { type BareBrowser, launchBareBrowser, pause } from './kit/browser';
import { CALL_FLAGS, startPracticeServer } from './kit/calls';
import { buildScriptPage } from './kit/pageScript';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';
import type { PolledRoom } from './pages/polledRoom';

const POLLS = 40;
const JOINS = 10;
const WARM_UP = 5;

declare const room: PolledRoom;

export async function run(): Promise<Result[]> {
  const server = await startPracticeServer();
  // Filled as things are opened and run backwards at the end, so each browser closes before its
  // site, and the server last. It also covers a run that fails halfway.
  const ends: (() => unknown)[] = [server.close];
  async function open(script: string, conference: string) {
    const site = await serveSite({ '/': await buildScriptPage(script) });
    const browser = await launchBareBrowser(site.url, CALL_FLAGS);
    ends.push(site.close, () => browser.close());
    // The page's script sets the room on the global object, and opening it before that would
    // throw.
    while (!(await browser.page.run(() => 'room' in globalThis))) await pause(50);
    await browser.page.run((host, number) => room.open(host, number), server.host, conference);
    return browser;
  }

  try {
    const sides = [await open('plainParticipants.ts', '80001'), await open('participants.tsx', '80002')];
    // These times are dropped: five polls on each side let the engine compile first.
    await measure(sides, WARM_UP, false);
    // The results come in the order of the sides, the plain page first.
    const [plain, panel] = (await measure(sides, POLLS, false)) as [number[], number[]];
    const [plainJoins, panelJoins] = (await measure(sides, JOINS, true)) as [number[], number[]];
    // Read last, so it covers the warm-up, the plain polls and those with joins. The room begins
    // to watch for long tasks only after its first poll, so that one is left out.
    const longest = await sides[1]!.page.run(() => room.getLongestTask());
    // The ratio is taken between the two medians: 6 ms for the panel and 4 ms for the plain page
    // give 1.5.
    return [
      { label: 'plain page: a poll', value: median(plain), unit: 'ms' },
      { label: 'panel: a poll', value: median(panel), unit: 'ms' },
      { label: 'a poll, panel / plain', value: median(panel) / median(plain), unit: 'x', target: 2 },
      { label: 'plain page: a poll after a join or a leave', value: median(plainJoins), unit: 'ms' },
      { label: 'panel: a poll after a join or a leave', value: median(panelJoins), unit: 'ms' },
      { label: 'panel: longest task over 50 ms, or 0', value: longest, unit: 'ms', target: 50 },
    ];
  } finally {
    for (const end of ends.toReversed()) await end();
  }
}

/** The main thread's time for each poll, by side. */
async function measure(sides: BareBrowser[], polls: number, isWithJoins: boolean): Promise<number[][]> {
  const times = sides.map((): number[] => []);
  for (let poll = 0; poll < polls; poll += 1)
    for (const [side, { page }] of sides.entries()) {
      // Even polls pass true and odd ones false, so ten polls make five joins and five leaves. It
      // comes before the first reading, which keeps its own cost out of the time.
      if (isWithJoins) await page.run((isThere) => room.setVisitor(isThere), poll % 2 === 0);
      // Busy time adds up over the page's life, so a poll's share is the difference of two
      // readings. The sides take turns within each poll, so a slow spell of the machine tends to
      // hit both.
      const before = await page.busy();
      await page.run(() => room.poll());
      times[side]!.push((await page.busy()) - before);
    }
  return times;
}
