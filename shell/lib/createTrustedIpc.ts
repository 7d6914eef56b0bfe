import type { MessageSender, PageMessages as PlatformMessages, ShellWindow } from '@pelora/desktop';
import type { PageMessages, PageRequests } from '@pelora/shell-bridge';

import type { ShellLog } from '../utils/shellLog';
import type { MainWindow } from './lifecycle';

export interface TrustedIpc {
  /** The values come from the page as they are: check them before use. */
  onPageMessage(channel: keyof PageMessages, listener: (...values: unknown[]) => void): void;
  handlePageRequest<C extends keyof PageRequests>(
    channel: C,
    handler: (...values: unknown[]) => PageRequests[C]['result'] | Promise<PageRequests[C]['result']>,
  ): void;
  /** Removes all that was registered here. */
  dispose(): void;
}

/** The only way to listen to the page of `window`: whoever isn't its main frame is refused before anything runs. */
export function createTrustedIpc(
  messages: PlatformMessages,
  window: ShellWindow,
  log: Pick<ShellLog, 'warn'>,
): TrustedIpc {
  return createIpc(messages, { current: () => window, wait: () => Promise.resolve(window) }, log);
}

/** The same for channels that outlive a window. Their requests wait until there is one. */
export function createProcessIpc(
  messages: PlatformMessages,
  mainWindow: MainWindow,
  log: Pick<ShellLog, 'warn'>,
): TrustedIpc {
  const wait = async () => (await mainWindow.getWindowTools()).window;
  return createIpc(messages, { current: () => mainWindow.window, wait }, log);
}

interface Trusted {
  current(): ShellWindow | undefined;
  wait(): Promise<ShellWindow>;
}

function createIpc(messages: PlatformMessages, trusted: Trusted, log: Pick<ShellLog, 'warn'>): TrustedIpc {
  const removals: (() => void)[] = [];
  return {
    onPageMessage(channel, listener) {
      const remove = messages.on(channel, (sender, ...values) => {
        const window = trusted.current();
        if (window && isEventFromMainFrame(sender, window)) listener(...values);
        else log.warn(`blocked message on "${channel}" from outside the application's page`);
      });
      removals.push(remove);
    },
    handlePageRequest(channel, handler) {
      const remove = messages.handle(channel, (sender, ...values) => {
        const answer = (window: ShellWindow) => {
          if (isEventFromMainFrame(sender, window)) return handler(...values);
          throw new Error(`Request on "${channel}" is refused outside the application's page`);
        };
        const window = trusted.current();
        return window ? answer(window) : trusted.wait().then(answer);
      });
      removals.push(remove);
    },
    dispose() {
      for (const remove of removals.splice(0)) remove();
    },
  };
}

export function isEventFromMainFrame(sender: MessageSender, window: ShellWindow): boolean {
  return sender.isMainFrame && sender.page === window.page;
}
