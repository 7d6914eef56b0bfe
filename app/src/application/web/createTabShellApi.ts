import { createNetworkSource } from '@pelora/sdk/web';
import { inertShellApi, type ShellApi } from '@pelora/shell-bridge';
import { when } from 'mobx';

/** What the page asks of the shell, as far as a browser tab has it. */
export const createTabShellApi = (
  notifySender: Pick<ShellApi, 'sendSystemNotify' | 'withdrawSystemNotify'>,
  hasCallInProgress: () => boolean,
): ShellApi => ({
  ...inertShellApi,
  ...notifySender,
  hasFocus: () => Promise.resolve(document.hasFocus()),
  // The browser allows it right after a click, on a notification too.
  sendShowWindow: () => window.focus(),
  // In a window of its own, since an address for the mail program would make this page ask whether to leave.
  sendOpenExternalUrl: (url) => void window.open(url, '_blank', 'noopener'),
  // A call finds its own way over the new network, and a new connection would cut it: only its end brings the news. That
  // the browser is offline stays untold: the connection would stop, for good if nothing follows.
  onChangeNetworkInterfaces(callback) {
    const { events, connection } = createNetworkSource();
    const listening = new AbortController();
    const { signal } = listening;
    const tell = () =>
      void when(
        () => !hasCallInProgress(),
        () => callback([]),
        { signal },
      );
    events.addEventListener('online', tell, { signal });
    connection?.addEventListener('change', tell, { signal });
    return () => listening.abort();
  },
});
