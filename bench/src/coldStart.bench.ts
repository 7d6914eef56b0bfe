// From the start of the client to a painted window that takes input, against an empty window of the same Chromium. Both
// begin with an empty profile and take turns, so that whatever else the computer does meets both alike.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

import { launchBareBrowser } from './kit/browser';
import { provideDisplay } from './kit/display';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';

const ROUNDS = 12;
const EMPTY_PAGE = '<!doctype html><title>empty</title><input autofocus><p>ready';

export async function run(): Promise<Result[]> {
  const site = await serveSite({ '/': EMPTY_PAGE });
  const removeDisplay = await provideDisplay();
  const empty: number[] = [];
  const client: number[] = [];
  try {
    // The first round only fills the file cache.
    for (let round = 0; round <= ROUNDS; round += 1) {
      // The elements of the array are awaited in turn, so the empty window has closed before the
      // client starts and the two never compete.
      const times = [await startEmptyWindow(site.url), await startClient()] as const;
      if (round === 0) continue;
      empty.push(times[0]);
      // Both lists grow together, so equal positions belong to the same round. The ratio below
      // relies on that: it is the median of the ratios within rounds, not the ratio of the two
      // medians.
      client.push(times[1]);
    }
  } finally {
    removeDisplay();
    site.close();
  }
  return [
    { label: 'empty window', value: median(empty), unit: 'ms' },
    { label: 'client', value: median(client), unit: 'ms' },
    {
      label: 'client / empty window',
      value: median(client.map((time, round) => time / (empty[round] ?? NaN))),
      unit: 'x',
      target: 1.5,
    },
  ];
}

/**
 * The time runs from before the launch until a value has been put into the field and a frame has
 * followed.
 */
async function startEmptyWindow(url: string): Promise<number> {
  const from = performance.now();
  const browser = await launchBareBrowser(url);
  await browser.page.run(async () => {
    const wait = (ms?: number) => new Promise((resolve) => setTimeout(resolve, ms));
    while (performance.getEntriesByName('first-contentful-paint').length === 0) await wait(2);
    document.querySelector('input')!.value = 'x';
    // A frame callback runs before its frame is painted. The timeout set inside it runs as a later
    // task, after that frame's turn.
    await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  });
  // Taken before closing, so the shutdown is not part of it.
  const time = performance.now() - from;
  await browser.close();
  return time;
}

async function startClient(): Promise<number> {
  // A new, empty configuration folder for each start, so no round profits from what an earlier one
  // stored.
  const home = mkdtempSync(join(tmpdir(), 'pelora-bench-'));
  const from = performance.now();
  const child = spawn(process.execPath, ['dist/shell/main.mjs'], {
    env: { ...process.env, XDG_CONFIG_HOME: home },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // Listened for before the output is read. The exit may come while the loop still runs, and a
  // later `once` would miss it and wait forever.
  const ended = once(child, 'exit');
  let time: number | undefined;
  // The loop goes on until the output ends. The clock is read before the signal is sent, so the
  // shutdown does not count.
  for await (const line of createInterface(child.stdout)) {
    if (!line.includes('ready')) continue;
    time = performance.now() - from;
    child.kill('SIGTERM');
  }
  await ended;
  // The folder goes after the exit, when nothing writes to it any more, and before the error below
  // can be thrown.
  rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  if (time === undefined) throw new Error('The client ended before its first screen');
  return time;
}
