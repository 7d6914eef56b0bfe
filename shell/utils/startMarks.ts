import type { ShellLog } from './shellLog';

/** Notes in the log how far the start has come. `at` is in ms since 1970; without it, now. */
export type StartMark = (name: string, at?: number) => void;

export function createStartMarks(log: Pick<ShellLog, 'info'>, startedAt: number, now = Date.now): StartMark {
  return (name, at = now()) => log.info(`start mark "${name}" at ${Math.round(at - startedAt)} ms`);
}
