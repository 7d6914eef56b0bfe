// A call of the connector alone against the barest page with the same peer connection. Both call the same third browser, and take
// turns.
import type { BareBrowser } from './kit/browser';
import { ACCOUNT, type Join, measureJoins, measureLoad, measureRemains, setStage, type Way } from './kit/calls';
import type { Result } from './kit/result';
import type { ClientCall } from './pages/call';

/**
 * Exists in the page, not here. Functions given to `run` travel as text, so this name is looked up
 * there, and the declaration serves the type check alone.
 */
declare const client: ClientCall;

const createClientWay = (near: BareBrowser): Way => ({
  near,
  // The account goes along as an argument, because a function sent as text loses the variables
  // around it.
  join: () => near.page.run((account) => client.call(account), ACCOUNT),
  leave: () => near.page.run(() => client.hangUp()),
});

export async function run(): Promise<Result[]> {
  const { server, far, bareWay, open, close } = await setStage();
  try {
    const clientNear = await open('call.ts');
    // Connecting happens once and ahead of the measurements, so `join` has nothing but the call
    // itself to do.
    await clientNear.page.run((host) => client.connect(host), server.host);
    const clientWay = createClientWay(clientNear);
    // The order matters: the results are taken apart by position below, the bare page first.
    const ways = [bareWay, clientWay];
    const [bareJoin, clientJoin] = (await measureJoins(ways)) as [Join, Join];
    const [bareLoad, clientLoad] = await measureLoad(ways, far);
    // Just the client is asked for what it leaves behind. These targets are absolute, not ratios
    // to the bare page.
    const remains = await measureRemains(clientWay);
    return [
      { label: 'bare: start to first picture', value: bareJoin.total, unit: 'ms' },
      { label: '  of it candidates', value: bareJoin.gathering, unit: 'ms' },
      { label: 'client: start to first picture', value: clientJoin.total, unit: 'ms' },
      { label: '  of it candidates', value: clientJoin.gathering, unit: 'ms' },
      { label: 'first picture, client / bare', value: clientJoin.total / bareJoin.total, unit: 'x', target: 1.5 },
      { label: 'bare: CPU in the call', value: bareLoad!.cpu, unit: '%' },
      { label: 'CPU in the call, client / bare', value: clientLoad!.cpu / bareLoad!.cpu, unit: 'x', target: 1.25 },
      { label: 'memory, client / bare', value: clientLoad!.memory / bareLoad!.memory, unit: 'x', target: 1.5 },
      { label: 'peer connections left after 50 calls', value: remains.connections, unit: '', target: 0 },
      { label: 'heap left after 50 calls', value: remains.growth, unit: 'KB', target: 100 },
    ];
  } finally {
    await close();
  }
}
