import { spawn } from 'node:child_process';
import { once } from 'node:events';

/** A window takes another way to the screen than a page without one: where there is no display, this starts one. */
export async function provideDisplay(): Promise<() => void> {
  if (process.platform !== 'linux' || process.env.DISPLAY || process.env.WAYLAND_DISPLAY) return () => {};
  const server = spawn('Xvfb', ['-displayfd', '1', '-screen', '0', '1920x1080x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const number = once(server.stdout, 'data').then(([text]) => String(text).trim());
  const failure = once(server, 'exit').then(() => undefined);
  const display = await Promise.race([number, failure]).catch(() => undefined);
  if (display === undefined) {
    console.log('  There is no display, and Xvfb could not start one: measured without a window');
    return () => {};
  }
  process.env.DISPLAY = `:${display}`;
  return () => {
    delete process.env.DISPLAY;
    server.kill();
  };
}
