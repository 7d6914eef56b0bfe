// The practice server keeps its port from start to start where it can: the call history names servers with their port.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:net';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';

const notePath = () => join(process.env.XDG_CONFIG_HOME || join(homedir(), '.config'), 'PeloraDesktop-practice/port');

/** @param {number} port */
export function isPortFree(port) {
  const trial = createServer();
  return new Promise((resolve) => {
    trial.once('error', () => resolve(false)).listen(port, '127.0.0.1', () => trial.close(() => resolve(true)));
  });
}

/** The last run's port if it is free, else 0, which stands for any. */
export async function choosePort() {
  try {
    const port = Number(readFileSync(notePath(), 'utf8'));
    return (await isPortFree(port)) ? port : 0;
  } catch {
    return 0;
  }
}

/**
 * The port after the web page's if that is a fixed one and the next is free, else 0. A browser keeps the page as it was
 * first served, with this server's address in it.
 *
 * @param {number} pagePort
 */
export async function choosePortBeside(pagePort) {
  const port = pagePort + 1;
  const hasNext = pagePort > 0 && port <= 65_535;
  return hasNext && (await isPortFree(port)) ? port : 0;
}

/** @param {string} host The practice server's, with its port. */
export function notePort(host) {
  try {
    mkdirSync(dirname(notePath()), { recursive: true, mode: 0o700 });
    writeFileSync(notePath(), new URL(`https://${host}`).port, { mode: 0o600 });
  } catch {
    // The next start takes another port. What is wrong with the folder, the client tells.
  }
}
