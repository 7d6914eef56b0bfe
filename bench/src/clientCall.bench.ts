// A call of the started client, signed in and pressed like a user's, against the barest page with the same peer connection.
import { ACCOUNT, CALL_FLAGS, type Join, measureJoins, measureLoad, measureRemains, setStage } from './kit/calls';
import { launchClient } from './kit/client';
import { provideDisplay } from './kit/display';
import type { Result } from './kit/result';
import { createUser, type User } from './pages/user';

declare const user: User;

const SWITCHES = [...CALL_FLAGS, '--use-fake-device-for-media-stream=fps=30', '--use-fake-ui-for-media-stream'];
/** What the connector alone leaves behind in as many calls, and 100 KB on top. */
const HEAP_GROWTH = 171;

export async function run(): Promise<Result[]> {
  // The display comes first and is removed last, since the client's window needs it for as long as
  // it runs.
  const removeDisplay = await provideDisplay();
  const { server, far, bareWay, own, close } = await setStage();
  try {
    const near = own(await launchClient(server, SWITCHES));
    const { page } = near;
    // Sent as source text, so `createUser` may use nothing from its own module. The global must
    // exist before the first join.
    await page.send('Runtime.evaluate', { expression: `globalThis.user = (${createUser.toString()})()` });
    // The same shape as the bare way, so both go through the same measurements. `forget` is extra:
    // it clears the history that the calls have written, which would otherwise be counted as heap
    // left behind.
    const clientWay = {
      near,
      join: () => page.run((number) => user.call(number), ACCOUNT),
      leave: () => page.run(() => user.hangUp()),
      forget: () => page.run(() => user.clearHistory()),
    };
    // `countAlive` collects first, and the conditions then drop tracks that have ended and
    // contexts that are closed. An object that is merely still referenced does not count, one that
    // is still working does.
    const countMedia = async () => ({
      tracks: await page.countAlive('MediaStreamTrack', (track: MediaStreamTrack) => track.readyState === 'live'),
      contexts: await page.countAlive('AudioContext', (context: AudioContext) => context.state !== 'closed'),
    });

    // The bare way stays first, because the results below are taken apart by position.
    const ways = [bareWay, clientWay];
    const [bareJoin, clientJoin] = (await measureJoins(ways)) as [Join, Join];
    // Counted after the first joins, so that whatever the client makes once and keeps is in both
    // counts. With 2 live tracks here and 2 at the end the result is 0; a third one left over by
    // the later calls makes it 1.
    const before = await countMedia();
    const [bare, client] = await measureLoad(ways, far);
    const remains = await measureRemains(clientWay);
    // Has to follow the repeated calls of `measureRemains`, whose leftovers it is there to find.
    const after = await countMedia();
    return [
      { label: 'bare: start to first picture', value: bareJoin.total, unit: 'ms' },
      { label: 'client: click to first picture', value: clientJoin.total, unit: 'ms' },
      { label: 'first picture, client / bare', value: clientJoin.total / bareJoin.total, unit: 'x', target: 1.5 },
      { label: 'bare: sends', value: bare!.height, unit: 'lines' },
      { label: '  at', value: bare!.rate, unit: 'frames/s' },
      { label: 'client: sends', value: client!.height, unit: 'lines' },
      { label: '  at', value: client!.rate, unit: 'frames/s' },
      { label: 'bare: CPU in the call', value: bare!.cpu, unit: '%' },
      { label: 'CPU in the call, client / bare', value: client!.cpu / bare!.cpu, unit: 'x', target: 1.25 },
      { label: 'memory, client / bare', value: client!.memory / bare!.memory, unit: 'x', target: 1.5 },
      { label: 'peer connections left after 50 calls', value: remains.connections, unit: '', target: 0 },
      { label: 'more live tracks than before', value: after.tracks - before.tracks, unit: '', target: 0 },
      { label: 'more audio contexts than before', value: after.contexts - before.contexts, unit: '', target: 0 },
      { label: 'heap left after 50 calls', value: remains.growth, unit: 'KB', target: HEAP_GROWTH },
      { label: 'of that, data and no compiled code', value: remains.dataGrowth, unit: 'KB' },
    ];
  } finally {
    // The client and the other browsers end before their display is taken away.
    await close();
    removeDisplay();
  }
}
