/*
 * Clears the host cache of the page's session in two ways: through a function for the shell's own
 * watchers, which returns at once, and through a message handler, which answers the page after the
 * attempt. In both, a failed clearing is only logged.
 */
import type { PageMessages, ShellWindow } from '@pelora/desktop';
import { CLEAR_DNS_CACHE } from '@pelora/shell-bridge';

import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';
import { isEventFromMainFrame } from '../createTrustedIpc';

export type ClearHostResolverCache = (reason: string) => void;

interface Surroundings {
  window: ShellWindow;
  log: Pick<ShellLog, 'info' | 'error'>;
}

/** Makes the page look its servers up anew after `reason`. Nobody waits for it. */
export function resolveClearHostResolverCache({ window, log }: Surroundings): ClearHostResolverCache {
  return (reason) => {
    // Both outcomes are handled in one `then`, as nobody holds the promise and a rejection would
    // go unhandled.
    window.page.session.clearHostCache().then(
      () => log.info(`host resolver cache was cleared after ${reason}`),
      (error: unknown) => log.error(`failed to clear host resolver cache: ${errorToJson(error)}`),
    );
  };
}

/** Lets the page ask for the same. Returns the end of it. */
export function defineClearDnsCacheHandler({
  messages,
  window,
  log,
}: Surroundings & { messages: PageMessages }): () => void {
  return messages.handle(CLEAR_DNS_CACHE, async (sender) => {
    // Thrown outside the `try`, so it rejects the request, whereas a failed clearing below still
    // lets it succeed.
    if (!isEventFromMainFrame(sender, window)) throw new Error('Blocked DNS cache request from an untrusted renderer');
    try {
      await window.page.session.clearHostCache();
      log.info('host resolver cache was cleared');
    } catch (error) {
      log.info(`Error occurred: ${errorToJson(error)}`);
    }
  });
}
