// What a hidden client that nobody uses costs, against an idle window of the same Chromium. Both run side by side, so that
// whatever else the computer does meets both alike.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

import { launchBareBrowser, pause } from './kit/browser';
import { loadBetween, readUsage } from './kit/processes';
import { median, type Result } from './kit/result';
import { serveSite } from './kit/site';

const ROUNDS = 3;
/** The system counts in hundredths of a second, and the client needs few of them: in 12 s it was three or four. */
const ROUND = 60_000;
/** Browsers still have things to do after their start. */
const REST = 20_000;

export async function run(): Promise<Result[]> {
  const site = await serveSite({ '/': '<!doctype html><title>empty</title>' });
  const home = mkdtempSync(join(tmpdir(), 'pelora-bench-'));
  const client = spawn(process.execPath, ['dist/shell/main.mjs', '--hidden'], {
    env: { ...process.env, XDG_CONFIG_HOME: home, XDG_DATA_HOME: home },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const ended = once(client, 'exit');
  const empty = await launchBareBrowser(site.url);
  try {
    await once(createInterface(client.stdout), 'line');
    await pause(REST);
    const loads: { empty: number; client: number }[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      const read = () => ({ empty: readUsage(empty.pid), client: readUsage(client.pid ?? 0) });
      const [before, after] = [read(), await pause(ROUND).then(read)];
      loads.push({
        empty: loadBetween(before.empty, after.empty),
        client: loadBetween(before.client, after.client),
      });
    }
    return [
      { label: 'idle window', value: median(loads.map((load) => load.empty)), unit: '%' },
      { label: 'hidden client', value: median(loads.map((load) => load.client)), unit: '%' },
      {
        label: 'hidden client - idle window',
        value: median(loads.map((load) => load.client - load.empty)),
        unit: '%',
        target: 1,
      },
    ];
  } finally {
    await empty.close();
    client.kill('SIGTERM');
    await ended;
    site.close();
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  }
}
