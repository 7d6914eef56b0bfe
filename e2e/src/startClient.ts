import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

import { findAccount, type PracticeServer } from '@pelora/practice-server';
import type { ShellApi } from '@pelora/shell-bridge';
import { chromium, type Page } from 'playwright-core';
import { inject } from 'vitest';

import { startDisplay } from '../../scripts/display.mjs';
import { inventedMedia } from '../../scripts/inventedMedia.mjs';

declare const shellApi: ShellApi;

const DOWNLOADS = 'Downloads';

export interface StartedClient {
  /** The client's own page, driven over a debugging port that only tests ask for. */
  page: Page;
  /** Holds its settings and logs, and nothing of the user's. */
  userData: string;
  /** Where the files go that the page saves. */
  downloads: string;
  /** Resolves with the exit code. */
  ended: Promise<number | null>;
  /** The user starts the client a second time. Resolves with the exit code of that start. */
  startBeside(...parameters: string[]): Promise<number | null>;
  /** Ends it as "Quit" does. Rejects unless the page has cleaned up and the client has ended well by itself. */
  quit(): Promise<void>;
  /** Ends it, if it still runs, and starts it anew with all that it has stored. */
  restart(): Promise<StartedClient>;
  /** Ends it, if it still runs, and removes what it stored. */
  stop(): Promise<void>;
}

interface Options {
  /** Starts signed in, as `npm start` does. Without it the client knows nothing but the server's address. */
  signedInAs?: 'anna' | 'ben' | 'clara' | { login: string; password: string; name: string };
  /** Begins with the tour. Without it the user has run this version before. */
  isFirstStart?: boolean;
  /** Command line of the client. */
  parameters?: string[];
  /** Further switches of Chromium. Each replaces the one of its name: "--use-fake-ui-for-media-stream=deny". */
  switches?: string[];
  environment?: NodeJS.ProcessEnv;
  /** Runs it without a window, as it does anyway where no display can be started. */
  isHeadless?: boolean;
  /** Holds the folders of an earlier run. Without it the client is new. */
  home?: string;
  /** Holds another build than the one that all journeys share. */
  clientFolder?: string;
}

/**
 * Starts the built client and waits for its first screen. It has a display and folders of its own, and an invented camera,
 * microphone and screen: two starts with one server are two people.
 */
export async function startClient(server: PracticeServer, options: Options = {}): Promise<StartedClient> {
  const { home = createHome(), signedInAs, switches = [], environment } = options;
  const { clientFolder = inject('clientFolder') } = options;
  const account = typeof signedInAs === 'string' ? findAccount(signedInAs) : signedInAs;
  const display = options.isHeadless ? undefined : await startDisplay();
  const userData = join(home, account ? 'PeloraDesktop-practice' : 'PeloraDesktop');
  const command = [join(clientFolder, 'shell/main.mjs'), ...(account ? ['--practice'] : [])];
  const start = (parameters: string[] = []) => {
    const child = spawn(process.execPath, [...command, ...parameters], {
      env: {
        ...process.env,
        // Nothing of it reaches the desktop of whoever runs the tests.
        HOME: home,
        XDG_CONFIG_HOME: home,
        XDG_DATA_HOME: home,
        XDG_CACHE_HOME: undefined,
        XDG_RUNTIME_DIR: undefined,
        DBUS_SESSION_BUS_ADDRESS: undefined,
        WAYLAND_DISPLAY: undefined,
        DISPLAY: display?.name,
        PELORA_TEST_SWITCHES: [...inventedMedia, ...switches].join('\n'),
        PELORA_TEST_LAST_VERSION: options.isFirstStart ? undefined : 'current',
        PELORA_DEBUGGING_PORT: '0',
        PELORA_SERVER: server.host,
        PELORA_SERVER_FINGERPRINT: server.fingerprint256,
        PELORA_ACCOUNT: account && JSON.stringify(account),
        ...environment,
      },
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    return { child, ended: once(child, 'exit').then(([code]) => code as number | null) };
  };
  const { child, ended } = start(options.parameters);
  const startBeside = (...parameters: string[]) => start(parameters).ended;
  const end = async () => {
    child.kill('SIGTERM');
    await ended;
    await display?.stop();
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
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`, { noDefaults: true });
    const page = browser.contexts()[0]?.pages()[0];
    if (!page) throw new Error('The client has no page');
    // Whether the page may go is the shell's to say. Without a listener the driver would answer for it.
    page.on('dialog', () => {});
    // The driver has the page believe that it has the focus, and nobody tells the shell.
    await page.evaluate(() => dispatchEvent(new FocusEvent('focus')));
    const quit = async () => {
      const readLog = () => readFileSync(join(userData, 'logs/main.log'), 'utf8');
      const earlier = readLog().length;
      page.evaluate(() => shellApi.sendQuitApp()).catch(() => {}); // it may be gone before it answers
      const code = await ended;
      if (code !== 0) throw new Error(`The client ended with ${code}`);
      if (readLog().includes('forcing application exit', earlier)) throw new Error('The page did not clean up');
    };
    return { page, userData, downloads: join(home, DOWNLOADS), ended, startBeside, quit, restart, stop };
  } catch (error) {
    await stop();
    throw error;
  }
}

function createHome(): string {
  const home = mkdtempSync(join(tmpdir(), 'pelora-e2e-'));
  mkdirSync(join(home, DOWNLOADS));
  writeFileSync(join(home, 'user-dirs.dirs'), `XDG_DOWNLOAD_DIR="$HOME/${DOWNLOADS}"\n`);
  return home;
}

async function waitForLine(stream: NodeJS.ReadableStream, text: string) {
  const lines = createInterface(stream);
  await new Promise<void>((resolve, reject) => {
    lines.on('line', (line) => line.includes(text) && resolve());
    lines.once('close', () => reject(new Error('The client ended before its first screen')));
  });
}
