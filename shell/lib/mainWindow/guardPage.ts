import type { ShellWindow } from '@pelora/desktop';

import { isStartAddress } from '../../utils/ownAddresses';
import type { ShellLog } from '../../utils/shellLog';

interface Parameters {
  window: ShellWindow;
  startUrl: string;
  openExternalURL: (url: string) => void;
  log: Pick<ShellLog, 'warn' | 'error'>;
}

/** Keeps the page where it belongs, and tells when it fails. Returns the end of it. */
export function guardPage({ window: { page }, startUrl, openExternalURL, log }: Parameters): () => void {
  const removals = [
    page.on('open-window', openExternalURL),
    page.on('will-navigate', (request, url) => {
      // Any other address, even of the page's own origin, would put an error page in the client's place.
      if (isStartAddress(url, startUrl)) return;
      request.prevent();
      log.warn('blocked navigation outside the application');
    }),
    page.on('bridge-failed', ({ path, message }) => log.error(`bridge script ${path} failed: ${message}`)),
    page.on('process-gone', (details) => log.error(`the page's process has ended: ${JSON.stringify(details)}`)),
  ];
  return () => {
    for (const remove of removals) remove();
  };
}
