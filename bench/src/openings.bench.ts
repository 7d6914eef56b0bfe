// Opens and closes every side panel, menu and dialog of the started client again and again, first without a call and then
// as the moderator of a conference.
import { pause } from './kit/browser';
import { CALL_FLAGS, startStage } from './kit/calls';
import { launchClient } from './kit/client';
import { provideDisplay } from './kit/display';
import { type Holdings, KINDS, STEADY_ENGINE, watchHoldings } from './kit/holdings';
import type { Result } from './kit/result';
import { createOpenings, type Openings } from './pages/openings';
import { createUser, type User } from './pages/user';

declare const user: User;
declare const openings: Openings;

const FAKE_MEDIA = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];
const SWITCHES = [...CALL_FLAGS, ...FAKE_MEDIA, STEADY_ENGINE];
const CONFERENCE = '3001';
const TIMES = Number(process.env.PELORA_BENCH_OPENINGS ?? 50);
/** What comes late is loaded, and the engine compiles. */
const WARM_UP = Math.min(10, TIMES);
/** Per opening. A count may differ by what the page was just doing: a timer that runs, a tooltip that fades. */
const TARGETS: Holdings = { heap: 1, nodes: 1, listeners: 0.2, timers: 0.2, tracks: 0, streams: 0, connections: 0 };

const HOME = '[aria-label="Home"]';
const PALETTE = '[aria-label="All functions"]';

/** Clicks that open something. What opens in the side column closes with "Home", all else with Escape. */
type Opening = { steps: string[]; end?: string };

const inColumn = (...names: string[]): Opening[] =>
  names.map((name) => ({ steps: [`[data-testid="navigation-item-${name}"]`], end: HOME }));
const fromPalette = (...names: string[]): Opening[] =>
  names.map((name) => ({ steps: [PALETTE, `=${name}`], end: HOME }));
const floating = (...selectors: string[]): Opening[] => selectors.map((selector) => ({ steps: [selector] }));

const WITHOUT_CALL: Opening[] = [
  ...floating(PALETTE, '[data-testid="account-menu-anchor"]', '[title="Audio settings"]', '[title="Video settings"]'),
  ...floating('[data-testid="home-connect-to-meeting"]', '[data-testid="home-create-conference"]'),
];
const IN_CALL: Opening[] = [
  ...inColumn('user-participants', 'user-chat', 'user-dtmf-dialpad', 'dialpad', 'contacts', 'call-history', 'streams'),
  ...fromPalette('Groups', 'Notifications', 'Settings', 'User settings', 'Device settings', 'Cam'),
  ...fromPalette('Voice and sound', 'Permissions', 'Other settings', 'Interface', 'Calls'),
  ...fromPalette('Notifications settings', 'Actions', 'Launch and update', 'Hotkeys'),
  { steps: ['[title="Show Statistics"]'], end: HOME },
  ...floating('[data-testid="conference-layout-button"]', '[data-testid="conference-settings-button"]'),
  ...floating('[data-testid="user-reactions-button"]', '[data-testid="user-call-open-share"]'),
  ...floating('[aria-label="Audio channels settings"]'),
];

export async function run(): Promise<Result[]> {
  const removeDisplay = await provideDisplay();
  const { server, own, close } = await startStage();
  try {
    const { page } = own(await launchClient(server, SWITCHES, { login: 'anna', name: 'Anna' }));
    await page.send('Runtime.evaluate', {
      expression: `globalThis.user = (${createUser.toString()})(); globalThis.openings = (${createOpenings.toString()})()`,
    });
    await page.run(() => openings.waitUntilLoaded());
    const read = await watchHoldings(page);
    let streams = 0;
    /** Chromium lets go of a picture's stream only seconds after the picture has gone. */
    const readAtRest = async (): Promise<Holdings> => {
      let now = await read();
      for (let isFalling = now.streams > streams; isFalling;) {
        await pause(5000);
        const next = await read();
        isFalling = next.streams < now.streams;
        now = next;
      }
      streams = now.streams;
      return now;
    };
    const repeat = (times: number, { steps, end }: Opening) =>
      page.run((count, clicks, way) => openings.repeat(count, clicks, way), times, steps, end);

    const left: { name: string; holdings: Holdings }[] = [];
    const measure = async (opening: Opening) => {
      await repeat(WARM_UP, opening);
      const before = await readAtRest();
      await repeat(TIMES, opening);
      const after = await readAtRest();
      const entries = KINDS.map((kind) => [kind, (after[kind] - before[kind]) / TIMES]);
      left.push({ name: opening.steps.at(-1)!, holdings: Object.fromEntries(entries) as Holdings });
      if (process.env.PELORA_BENCH_READINGS) console.log(JSON.stringify(left.at(-1)));
    };
    const measureAll = async (all: Opening[]) => {
      // The page goes on loading for a while after its start, and after a call's, which would count as left behind.
      await measure(all[0]!);
      left.pop();
      for (const opening of all) await measure(opening);
    };
    await measureAll(WITHOUT_CALL);
    await page.run((number) => user.call(number), CONFERENCE);
    await measureAll(IN_CALL);

    return [
      { label: 'panels, menus and dialogs', value: left.length, unit: '' },
      ...KINDS.map((kind) => {
        const worst = left.toSorted((a, b) => b.holdings[kind] - a.holdings[kind])[0]!;
        const label = `${kind} an opening leaves, at most (${worst.name})`;
        return { label, value: worst.holdings[kind], unit: kind === 'heap' ? 'KB' : '', target: TARGETS[kind] };
      }),
    ];
  } finally {
    await close();
    removeDisplay();
  }
}
