// A conference with chat and participants open, in which something happens all the time. Whatever has come goes again, so
// a page that holds nothing too long ends each round with what it held after the one before.
import { pause } from './kit/browser';
import { CALL_FLAGS, startStage } from './kit/calls';
import { launchClient } from './kit/client';
import { provideDisplay } from './kit/display';
import { type Holdings, KINDS, STEADY_ENGINE, watchHoldings } from './kit/holdings';
import { measureSlope, type Result } from './kit/result';
import type { ClientCall } from './pages/call';
import type { Companion } from './pages/companion';
import { createUser, type User } from './pages/user';

declare const user: User;
declare const client: ClientCall;
declare const companion: Companion;

const FAKE_MEDIA = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];
const SWITCHES = [...CALL_FLAGS, ...FAKE_MEDIA, STEADY_ENGINE];
const CONFERENCE = '3001';
const MINUTES = Number(process.env.PELORA_BENCH_MINUTES ?? 6);
/** The second person's picture, which shall cost little. */
const SMALL = { width: 320, height: 180, frameRate: 5 };
const MESSAGES_PER_ROUND = 24;
const PANELS = ['user-participants', 'user-chat'];
const EVENT_PAUSE = 400;
/**
 * In minutes. The engine still compiles, buffers of a fixed size still fill, and a timer that ran before the counting began
 * is seen once it is set anew: up to 150 s later.
 */
const WARM_UP = Math.max(3, MINUTES / 3);

const TARGETS: Holdings = { heap: 20, nodes: 5, listeners: 1, timers: 0.2, tracks: 0, streams: 0, connections: 0 };

export async function run(): Promise<Result[]> {
  const removeDisplay = await provideDisplay();
  const { server, open, own, close } = await startStage();
  try {
    const { page } = own(await launchClient(server, SWITCHES, { login: 'anna', name: 'Anna' }));
    const { page: second } = await open('companion.ts');
    await second.run((host, number) => companion.signIn(host, number), server.host, CONFERENCE);
    await second.run((host) => client.connect(host), server.host);
    await page.send('Runtime.evaluate', { expression: `globalThis.user = (${createUser.toString()})()` });
    const read = await watchHoldings(page);
    await page.run((number) => user.call(number), CONFERENCE);

    const readings: (Holdings & { minute: number })[] = [];
    const startedAt = performance.now();
    for (let minute = 0; minute < MINUTES;) {
      await second.run((number, video) => client.call(number, video), CONFERENCE, SMALL);
      for (const panel of PANELS) {
        await page.run((name) => user.showPanel(name), panel);
        for (let count = 0; count < MESSAGES_PER_ROUND / 2; count += 1) {
          await second.run(
            async (text, isOn) => {
              await companion.say(text);
              await companion.setMicrophone(isOn);
              await companion.setVisitor(isOn);
            },
            `Message ${count}`,
            count % 2 === 1,
          );
          await pause(EVENT_PAUSE);
        }
      }
      await second.run(() => client.hangUp().then(companion.clearChat));
      await page.run(() => user.seesEmptyChat());
      minute = (performance.now() - startedAt) / 60_000;
      readings.push({ minute, ...(await read()) });
      if (process.env.PELORA_BENCH_READINGS) console.log(JSON.stringify(readings.at(-1)));
    }
    const warm = readings.filter(({ minute }) => minute > WARM_UP);
    return [
      { label: 'rounds of traffic', value: readings.length, unit: '' },
      ...KINDS.map((kind) => ({
        label: kind === 'heap' ? 'heap, more in a minute' : `more ${kind} in a minute`,
        value: measureSlope(warm.map((reading) => [reading.minute, reading[kind]])),
        unit: kind === 'heap' ? 'KB' : '',
        target: TARGETS[kind],
      })),
    ];
  } finally {
    await close();
    removeDisplay();
  }
}
