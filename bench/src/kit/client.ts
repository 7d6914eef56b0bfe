/*
 * Runs the built client as a child process with a throwaway home directory and steers its page
 * over the browser's debugging socket. Control passes in a fixed order: the child reports that it
 * is ready, the port file is read, the page's socket address is looked up, and the socket opens.
 * Two streams then join the socket to `Wire`, so callers get the same shape as from a bare
 * browser.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { PassThrough, Writable } from 'node:stream';

import { WebSocket } from 'ws';

import { type BareBrowser, createPage, Wire } from './browser';

/** The built client, signed in to a practice server, with the gauges of a bare browser. */
export async function launchClient(
  server: { host: string; fingerprint256: string },
  switches: string[],
  { login, name } = { login: 'ben', name: 'Ben' },
): Promise<BareBrowser> {
  const home = mkdtempSync(join(tmpdir(), 'pelora-bench-'));
  const child = spawn(process.execPath, ['dist/shell/main.mjs', '--practice'], {
    env: {
      ...process.env,
      XDG_CONFIG_HOME: home,
      XDG_DATA_HOME: home,
      // Buttons are found by their English names.
      LC_ALL: 'C.UTF-8',
      LANGUAGE: 'en',
      PELORA_TEST_SWITCHES: switches.join('\n'),
      PELORA_TEST_LAST_VERSION: 'current',
      PELORA_DEBUGGING_PORT: '0',
      PELORA_SERVER: server.host,
      PELORA_SERVER_FINGERPRINT: server.fingerprint256,
      PELORA_ACCOUNT: JSON.stringify({ login, password: 'practice', name }),
    },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // Listened for from the start, so an early exit isn't missed. The wait below and `close` share
  // it.
  const ended = once(child, 'exit');
  await new Promise<void>((resolve, reject) => {
    createInterface(child.stdout).on('line', (line) => line.includes('is ready') && resolve());
    // This also runs at the ordinary exit in `close`, but by then the promise has settled and the
    // reject does nothing.
    void ended.then(() => reject(new Error('The client ended before its first screen')));
  });

  // A bare socket: a driver would switch on recordings of its own, which keep objects of the page alive.
  const [port] = readFileSync(join(home, 'PeloraDesktop-practice/browser/DevToolsActivePort'), 'utf8').split('\n');
  const targets = (await (await fetch(`http://127.0.0.1:${port}/json`)).json()) as Record<string, string>[];
  const socket = new WebSocket(targets.find(({ type }) => type === 'page')?.webSocketDebuggerUrl ?? '');
  await once(socket, 'open');
  const answers = new PassThrough();
  // `Wire` parts messages by a zero character, while a socket frames them itself: the character is
  // added to answers here and cut from orders below.
  socket.on('message', (text: Buffer) => answers.write(`${text.toString()}\0`));
  const orders = new Writable({ write: (text: Buffer, _, done) => socket.send(text.toString().slice(0, -1), done) });
  const wire = new Wire(orders, answers);

  return {
    pid: child.pid ?? 0,
    page: createPage((method, params) => wire.send(method, params), wire),
    async close() {
      socket.close();
      child.kill('SIGTERM');
      // The directory goes only after the exit, since a running client could still write into it.
      await ended;
      rmSync(home, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}
