/**
 * Logs each call before passing it on, and adds a restart that logs once, then stops and starts.
 */
export type Starter = { start(): void; stop(): void };

export function createLoggedStarter({ start, stop }: Starter, debug: (message: string) => void) {
  return {
    start() {
      debug('start');
      start();
    },
    stop() {
      debug('stop');
      stop();
    },
    restart() {
      debug('restart');
      stop();
      start();
    },
  };
}
