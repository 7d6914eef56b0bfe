import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

import type { PracticeServer } from '@pelora/practice-server';
import { chromium, type Page } from 'playwright-core';

export interface StartedClient {
  /** The client's own page, driven over a debugging port that only tests ask for. */
  page: Page;
  /** Holds its settings and logs, and nothing of the user's. */
  userData: string;
  /** Resolves with the exit code. */
  ended: Promise<number | null>;
  /** The user starts the client a second time. Resolves with the exit code of that start. */
  startBeside(...parameters: string[]): Promise<number | null>;
  /** Ends it, if it still runs, and starts it anew with all that it has stored. */
  restart(): Promise<StartedClient>;
  /** Ends it, if it still runs, and removes what it stored. */
  stop(): Promise<void>;
}

interface Options {
  /** Command line of the client. */
  parameters?: string[];
  environment?: NodeJS.ProcessEnv;
  /** Holds the folders of an earlier run. Without it the client is new. */
  home?: string;
}

/** Starts the built client and waits for its first screen. */
export async function startClient(server: PracticeServer, options: Options = {}): Promise<StartedClient> {
  const { home = mkdtempSync(join(tmpdir(), 'pelora-e2e-')), environment } = options;
  const userData = join(home, 'PeloraDesktop');
  const start = (parameters: string[] = []) => {
    const child = spawn(process.execPath, ['dist/shell/main.mjs', ...parameters], {
      env: {
        ...process.env,
        XDG_CONFIG_HOME: home,
        XDG_DATA_HOME: home,
        PELORA_DEBUGGING_PORT: '0',
        PELORA_SERVER: server.host,
        PELORA_SERVER_FINGERPRINT: server.fingerprint256,
        ...environment,
      },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    return { child, ended: once(child, 'exit').then(([code]) => code as number | null) };
  };
  const { child, ended } = start(options.parameters);
  const startBeside = (...parameters: string[]) => start(parameters).ended;
  const end = () => {
    child.kill('SIGTERM');
    return ended;
  };
  const restart = async () => {
    await end();
    return startClient(server, { ...options, home });
  };
  const stop = async () => {
    await end();
    rmSync(home, { recursive: true, force: true, maxRetries: 5 });
  };
  try {
    await waitForLine(child.stdout, 'is ready');
    // Port 0 lets the browser choose; it writes down which one it took.
    const [port] = readFileSync(join(userData, 'browser/DevToolsActivePort'), 'utf8').split('\n');
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`);
    const page = browser.contexts()[0]?.pages()[0];
    if (!page) throw new Error('The client has no page');
    // Whether the page may go is the shell's to say. Without a listener the driver would answer for it.
    page.on('dialog', () => {});
    return { page, userData, ended, startBeside, restart, stop };
  } catch (error) {
    await stop();
    throw error;
  }
}

async function waitForLine(stream: NodeJS.ReadableStream, text: string) {
  const lines = createInterface(stream);
  await new Promise<void>((resolve, reject) => {
    lines.on('line', (line) => line.includes(text) && resolve());
    lines.once('close', () => reject(new Error('The client ended before its first screen')));
  });
}
