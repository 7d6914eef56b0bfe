// What the measurements of calls share: the bare way to call, and the gauges. The ways take turns.
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';

import type { BareCall } from '../pages/bareCall';
import type { CalledSide } from '../pages/calledSide';
import { type BareBrowser, launchBareBrowser, pause } from './browser';
import { buildScriptPage } from './pageScript';
import { loadBetween, readUsage } from './processes';
import { median } from './result';
import { serveSite } from './site';

const JOINS = 10;
const LOAD_ROUNDS = 3;
const LOAD_SECONDS = 8;
const CALLS_IN_A_ROW = 50;
/** Milliseconds for which a finished exchange, and the call with it, is still remembered in case its answer was lost. */
const SIP_MEMORY = 40_000;
export const ACCOUNT = 'bench';
export const CALL_FLAGS = ['--allow-loopback-in-peer-connection', '--ignore-certificate-errors'];

declare const bare: BareCall;
declare const called: CalledSide;

export type Join = { total: number; gathering: number };
export type Way = {
  near: Pick<BareBrowser, 'pid' | 'page'>;
  join(): Promise<Join>;
  leave(): Promise<void>;
  /** Forgets what is kept of past calls on purpose. */
  forget?(): Promise<void>;
};
type Load = { cpu: number; memory: number; height: number; rate: number };
type ServerFacts = { host: string; fingerprint256: string };

export async function startPracticeServer(): Promise<ServerFacts & { close(): void }> {
  const server = fork(join(process.cwd(), 'dist/practice-server/main.mjs'));
  const [facts] = (await once(server, 'message')) as [ServerFacts];
  return { ...facts, close: () => server.disconnect() };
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

/** A practice server. `open` starts a browser with one of our pages; `close` ends all, and what `own` was given. */
export async function startStage() {
  const server = await startPracticeServer();
  const ends: (() => unknown)[] = [server.close];
  const close = async () => {
    for (const end of ends.toReversed()) await end();
  };
  const own = <Owned extends { close(): unknown }>(owned: Owned) => {
    ends.push(() => owned.close());
    return owned;
  };
  const open = async (script: string) => {
    const site = own(await serveSite({ '/': await buildScriptPage(script) }));
    const browser = own(await launchBareBrowser(site.url, CALL_FLAGS));
    while (!(await browser.page.run(() => document.readyState === 'complete'))) await pause(50);
    return browser;
  };
  return { server, open, own, close };
}

/** The same with a browser that takes every call, and the bare way to call it. */
export async function setStage() {
  const { server, open, own, close } = await startStage();
  try {
    const [near, far] = [await open('bareCall.ts'), await open('calledSide.ts')];
    await far.page.run((host, account) => called.open(host, account), server.host, ACCOUNT);
    return { server, far, bareWay: createBareWay(near, far), open, own, close };
  } catch (error) {
    await close();
    throw error;
  }
}

export async function measureJoins(ways: readonly Way[]): Promise<Join[]> {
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

export async function measureLoad(ways: readonly Way[], far: BareBrowser): Promise<Load[]> {
  const rounds: Load[][] = ways.map(() => []);
  for (let round = 0; round < LOAD_ROUNDS; round += 1) {
    for (const [index, { near, join: start, leave }] of ways.entries()) {
      await start();
      // The encoder takes its time to reach its full size.
      await pause(10_000);
      const before = readUsage(near.pid);
      await pause(LOAD_SECONDS * 1000);
      const after = readUsage(near.pid);
      const picture = await far.page.run(() => called.readPicture());
      rounds[index]!.push({ cpu: loadBetween(before, after), memory: after.memory, ...picture });
      await leave();
    }
  }
  return rounds.map((loads) => ({
    cpu: median(loads.map(({ cpu }) => cpu)),
    memory: median(loads.map(({ memory }) => memory)),
    height: median(loads.map(({ height }) => height)),
    rate: median(loads.map(({ rate }) => rate)),
  }));
}

export async function measureRemains({ near: { page }, join: start, leave, forget }: Way) {
  const left: { heap: number; data: number }[] = [];
  // The first series lets the engine compile.
  for (let series = 0; series < 2; series += 1) {
    for (let call = 0; call < CALLS_IN_A_ROW; call += 1) {
      await start();
      await leave();
    }
    await forget?.();
    await pause(SIP_MEMORY);
    left.push({ heap: await page.heap(), data: await page.data() });
  }
  const measureGrowth = (gauge: 'heap' | 'data') => (left[1]![gauge] - left[0]![gauge]) / 1024;
  return {
    connections: await page.countAlive('RTCPeerConnection'),
    growth: measureGrowth('heap'),
    dataGrowth: measureGrowth('data'),
  };
}
