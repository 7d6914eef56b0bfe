// A screen in memory, for the tests and measurements that need a window.
import { spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';

export const hasDisplayServer = () => !spawnSync('Xvfb', ['-help'], { stdio: 'ignore' }).error;

/**
 * `name` is the value for DISPLAY. Gives nothing where no display can be started.
 *
 * @returns {Promise<{ name: string, stop(): Promise<void> } | undefined>}
 */
export async function startDisplay() {
  if (process.platform !== 'linux' || !hasDisplayServer()) return undefined;
  // It lives as long as somebody holds the input of this script, so it outlives no test that is killed.
  const script = 'Xvfb -displayfd 1 -screen 0 1920x1080x24 -nolisten tcp -noreset & exec >&-; read end; kill $!; wait';
  const keeper = spawn('sh', ['-c', script], { stdio: ['pipe', 'pipe', 'ignore'] });
  const ended = once(keeper, 'exit');
  const stop = async () => {
    keeper.stdin.end();
    await ended;
  };
  const [number] = await Promise.race([once(keeper.stdout, 'data'), once(keeper.stdout, 'end')]);
  if (number !== undefined) return { name: `:${String(number).trim()}`, stop };
  await stop();
  return undefined;
}
