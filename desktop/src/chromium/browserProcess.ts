import { spawn } from 'node:child_process';
import type { Readable, Writable } from 'node:stream';

import { deferred } from '@pelora/utils';

import { DevToolsPipe } from './devToolsPipe';

/** What ending needs of the browser's process. */
export interface ProcessHandle {
  readonly pid: number | undefined;
  /** Resolves once the process is gone. */
  readonly ended: Promise<unknown>;
  kill(signal: 'SIGTERM' | 'SIGKILL'): void;
}

export interface BrowserProcess extends ProcessHandle {
  /** Whether it has ended in order. */
  readonly ended: Promise<boolean>;
  readonly pipe: DevToolsPipe;
  /** Resolves with its words when it says that it takes no orders. */
  readonly refusal: Promise<string>;
  /** The end of all that it has said. Asked at its end, it tells why it didn't start. */
  readLastWords(): Promise<string>;
}

/** Characters of a browser's last words: some ten lines. */
const LAST_WORDS = 1000;

/** Time for each step of an orderly end, in ms. */
const PATIENCE = 5000;

/** Starts the browser. When this process ends, however it does, the pipes close and the browser ends by itself. */
export function startBrowser(
  program: string,
  parameters: string[],
  onFailure: (error: Error) => void,
  environment: NodeJS.ProcessEnv = {},
): BrowserProcess {
  const child = spawn(program, parameters, {
    env: { ...process.env, ...environment },
    stdio: ['ignore', 'pipe', 'pipe', 'pipe', 'pipe'],
    // A group of its own: Ctrl+C in the terminal reaches the shell alone, which then ends the browser in order.
    detached: true,
  });
  let lastWords = '';
  const refusal = deferred<string>();
  const [, output, errors, commands, answers] = child.stdio;
  for (const stream of [output, errors] as Readable[])
    stream.setEncoding('utf8').on('data', (text: string) => {
      lastWords = (lastWords + text).slice(-LAST_WORDS);
      const [refused] = /^.*remote debugging is disallowed.*$/im.exec(lastWords) ?? [];
      if (refused) refusal.resolve(refused);
    });
  const ended = new Promise<boolean>((resolve) => {
    child.once('exit', (code, signal) => {
      if (code !== 0) onFailure(new Error(`Chromium was ended by ${signal ?? `its own failure ${code}`}`));
      if (signal && child.pid !== undefined) endHelpers(child.pid);
      resolve(code === 0);
    });
    child.once('error', (error) => {
      lastWords = error.message;
      onFailure(error);
      resolve(false);
    });
  });
  return {
    pid: child.pid,
    ended,
    pipe: new DevToolsPipe(commands as Writable, answers as Readable),
    refusal: refusal.promise,
    kill: (signal) => void child.kill(signal),
    async readLastWords() {
      // What it wrote before its end is read in this turn of the event loop.
      await new Promise((resolve) => {
        setImmediate(resolve);
      });
      return lastWords.trim();
    },
  };
}

/** A killed browser couldn't end its helpers, which still write into its profile. They are of its own group. */
function endHelpers(browserId: number): void {
  try {
    process.kill(-browserId, 'SIGKILL');
  } catch {
    // none is left
  }
}

/**
 * Ends the browser without a word to its pages. It is asked twice before it is killed, since a killed browser loses
 * what its pages stored in the last two seconds.
 */
export async function endBrowser(browser: ProcessHandle, askToClose: () => Promise<unknown>): Promise<void> {
  const steps = [() => void askToClose().catch(() => {}), () => browser.kill('SIGTERM'), () => browser.kill('SIGKILL')];
  for (const step of steps) {
    step();
    if (await endsWithin(browser.ended, PATIENCE)) return;
  }
}

export async function endsWithin(ended: Promise<unknown>, time: number): Promise<boolean> {
  let timer: NodeJS.Timeout | undefined;
  const late = new Promise<false>((resolve) => {
    timer = setTimeout(resolve, time, false);
  });
  const hasEnded = await Promise.race([ended.then(() => true), late]);
  clearTimeout(timer);
  return hasEnded;
}
