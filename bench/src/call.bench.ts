// A call of the client against the barest page with the same peer connection. Both call the same third browser, and take
// turns.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

import { type BareBrowser, launchBareBrowser, pause } from './kit/browser';
import { buildScriptPage } from './kit/pageScript';
import { loadBetween, readUsage } from './kit/processes';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';
import type { BareCall } from './pages/bareCall';
import type { ClientCall } from './pages/call';
import type { CalledSide } from './pages/calledSide';

const JOINS = 10;
const LOAD_ROUNDS = 3;
const LOAD_SECONDS = 8;
const CALLS_IN_A_ROW = 50;
/** Milliseconds for which a finished exchange, and the call with it, is still remembered in case its answer was lost. */
const SIP_MEMORY = 40_000;
const ACCOUNT = 'bench';
const FLAGS = ['--allow-loopback-in-peer-connection', '--ignore-certificate-errors'];

declare const bare: BareCall;
declare const client: ClientCall;
declare const called: CalledSide;

type Join = { total: number; gathering: number };
type Way = { near: BareBrowser; join(): Promise<Join>; leave(): Promise<void> };

async function startPracticeServer(): Promise<{ host: string; close(): void }> {
  const server = fork(join(process.cwd(), 'dist/practice-server/main.mjs'));
  const [{ host }] = (await once(server, 'message')) as [{ host: string }];
  return { host, close: () => server.disconnect() };
}

const createBareWay = (near: BareBrowser, far: BareBrowser): Way => ({
  near,
  async join() {
    const { sdp, gathering } = await near.page.run(() => bare.offer());
    const answer = await far.page.run((offer) => called.answer(offer), sdp);
    return { total: await near.page.run((text) => bare.accept(text), answer), gathering };
  },
  async leave() {
    await near.page.run(() => bare.leave());
    await far.page.run(() => called.close());
  },
});

const createClientWay = (near: BareBrowser): Way => ({
  near,
  join: () => near.page.run((account) => client.call(account), ACCOUNT),
  leave: () => near.page.run(() => client.hangUp()),
});

async function measureJoins(ways: readonly Way[]): Promise<Join[]> {
  const rounds: Join[][] = ways.map(() => []);
  for (let round = 0; round <= JOINS; round += 1) {
    for (const [index, way] of ways.entries()) {
      const times = await way.join();
      await way.leave();
      // The first round loads what every later one finds loaded.
      if (round > 0) rounds[index]!.push(times);
    }
  }
  return rounds.map((joins) => ({
    total: median(joins.map(({ total }) => total)),
    gathering: median(joins.map(({ gathering }) => gathering)),
  }));
}

async function measureLoad(ways: readonly Way[]): Promise<{ cpu: number; memory: number }[]> {
  const rounds: { cpu: number; memory: number }[][] = ways.map(() => []);
  for (let round = 0; round < LOAD_ROUNDS; round += 1) {
    for (const [index, { near, join: start, leave }] of ways.entries()) {
      await start();
      // The encoder takes its time to reach its full size.
      await pause(10_000);
      const before = readUsage(near.pid);
      await pause(LOAD_SECONDS * 1000);
      const after = readUsage(near.pid);
      rounds[index]!.push({ cpu: loadBetween(before, after), memory: after.memory });
      await leave();
    }
  }
  return rounds.map((loads) => ({
    cpu: median(loads.map(({ cpu }) => cpu)),
    memory: median(loads.map(({ memory }) => memory)),
  }));
}

async function measureRemains({ near: { page }, join: start, leave }: Way) {
  const heaps: number[] = [];
  // The first series lets the engine compile.
  for (let series = 0; series < 2; series += 1) {
    for (let call = 0; call < CALLS_IN_A_ROW; call += 1) {
      await start();
      await leave();
    }
    await pause(SIP_MEMORY);
    heaps.push(await page.heap());
  }
  return { connections: await page.countAlive('RTCPeerConnection'), growth: (heaps[1]! - heaps[0]!) / 1024 };
}

export async function run(): Promise<Result[]> {
  const names = ['bareCall.ts', 'call.ts', 'calledSide.ts'];
  const pages = await Promise.all(names.map(async (name) => [`/${name}`, await buildScriptPage(name)] as const));
  const site = await serveSite(Object.fromEntries(pages));
  const server = await startPracticeServer();
  const browsers = await Promise.all(names.map((name) => launchBareBrowser(`${site.url}/${name}`, FLAGS)));
  const [bareNear, clientNear, far] = browsers as [BareBrowser, BareBrowser, BareBrowser];
  try {
    for (const { page } of browsers) {
      while (!(await page.run(() => document.readyState === 'complete'))) await pause(50);
    }
    await far.page.run((host, account) => called.open(host, account), server.host, ACCOUNT);
    await clientNear.page.run((host) => client.connect(host), server.host);
    const clientWay = createClientWay(clientNear);
    const ways = [createBareWay(bareNear, far), clientWay];
    const [bareJoin, clientJoin] = (await measureJoins(ways)) as [Join, Join];
    const [bareLoad, clientLoad] = await measureLoad(ways);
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
    await Promise.all(browsers.map((browser) => browser.close()));
    server.close();
    site.close();
  }
}
