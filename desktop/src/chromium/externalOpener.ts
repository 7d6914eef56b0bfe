import { spawn } from 'node:child_process';

/** A program that still runs after this time, in ms, has taken the address: it may be the user's browser itself. */
const ACCEPTED_AFTER = 2000;

/** Hands the address to the user's own program for it. No shell reads it on the way. */
export function openExternal(url: string): Promise<void> {
  const { href } = new URL(url);
  const [program, ...parameters] = process.platform === 'darwin' ? ['open', href] : ['xdg-open', href];
  return new Promise((resolve, reject) => {
    const child = spawn(program ?? '', parameters, { stdio: 'ignore', detached: true });
    const timer = setTimeout(resolve, ACCEPTED_AFTER);
    child.once('error', reject);
    child.once('exit', (code) => {
      clearTimeout(timer);
      if (code === 0) resolve();
      else reject(new Error(`Nothing on this computer opens ${new URL(href).protocol} addresses`));
    });
    child.unref();
  });
}
