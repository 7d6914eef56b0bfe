import { inertShellApi, type ShellApi } from '@pelora/shell-bridge';

/** What the page asks of the shell, as far as a browser tab has it. */
export const createTabShellApi = (
  notifySender: Pick<ShellApi, 'sendSystemNotify' | 'withdrawSystemNotify'>,
): ShellApi => ({
  ...inertShellApi,
  ...notifySender,
  // The browser allows it right after a click, on a notification too.
  sendShowWindow: () => window.focus(),
  // In a window of its own, since an address for the mail program would make this page ask whether to leave.
  sendOpenExternalUrl: (url) => void window.open(url, '_blank', 'noopener'),
});
