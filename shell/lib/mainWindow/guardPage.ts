import type { ShellWindow } from '@pelora/desktop';

import { isStartAddress } from '../../utils/ownAddresses';
import type { ShellLog } from '../../utils/shellLog';

/**
 * How long a page that crashes again and again stays away each time, in ms: one that comes back at once would keep the
 * computer busy. Meanwhile the browser shows its own notice, with a button to load the page anew.
 */
const CRASH_PAUSES = [0, 1000, 10_000];
const LONGEST_CRASH_PAUSE = 60_000;

interface Parameters {
  window: ShellWindow;
  startUrl: string;
  openExternalURL: (url: string) => void;
  /** The client has begun to quit. */
  isEnding: () => boolean;
  log: Pick<ShellLog, 'warn' | 'error'>;
}

/** Keeps the page where it belongs, and brings it back when it has crashed. */
export function guardPage({ window: { page }, startUrl, openExternalURL, isEnding, log }: Parameters) {
  let crashes = 0;
  let lastReturn = -Infinity;
  let returning: NodeJS.Timeout | undefined;
  const stopReturning = () => {
    clearTimeout(returning);
    returning = undefined;
  };
  function bringBack() {
    stopReturning();
    if (isEnding()) return;
    lastReturn = Date.now();
    page.reload();
  }
  /** Nobody sees a hidden window's notice, and without its page no call would come any more. */
  function planReturn() {
    stopReturning();
    if (Date.now() - lastReturn >= LONGEST_CRASH_PAUSE) crashes = 0;
    returning = setTimeout(bringBack, CRASH_PAUSES[crashes] ?? LONGEST_CRASH_PAUSE).unref();
    crashes += 1;
  }

  const removals = [
    page.on('open-window', openExternalURL),
    page.on('will-navigate', (request, url) => {
      // Any other address, even of the page's own origin, would put an error page in the client's place.
      if (isStartAddress(url, startUrl)) return;
      request.prevent();
      log.warn('blocked navigation outside the application');
    }),
    page.on('bridge-failed', ({ path, message }) => log.error(`bridge script ${path} failed: ${message}`)),
    page.on('process-gone', (details) => {
      log.error(`the page's process has ended: ${JSON.stringify(details)}`);
      planReturn();
    }),
    // The user was quicker.
    page.on('start-loading', stopReturning),
    stopReturning,
  ];
  return {
    /** The user wants to see the page: one that has crashed comes back without a pause. */
    hurry() {
      if (returning) bringBack();
    },
    dispose() {
      for (const remove of removals) remove();
    },
  };
}
