import type { ShellApi } from '@pelora/shell-bridge';

declare const shellApi: ShellApi;

interface Answers {
  /** Closing the window leaves the client in the tray. */
  isMinimizeOnClose?: boolean;
  /** The clean-up at the end never comes to its own end. */
  isHanging?: boolean;
}

/**
 * Runs in the page and answers the shell in place of the screens that will: whether to close, and when the page has cleaned
 * up. The page takes links from then on.
 */
export function answerShell({ isMinimizeOnClose = false, isHanging = false }: Answers): void {
  shellApi.onClosingWindow(() => (isMinimizeOnClose ? shellApi.sendHideToTray() : shellApi.sendQuitApp()));
  shellApi.onQuitApp(() => shellApi.sendQuitApp());
  const cleanUp = (event: Event) => {
    event.preventDefault();
    if (isHanging) return;
    window.removeEventListener('beforeunload', cleanUp);
    shellApi.sendSessionCleanupComplete();
  };
  window.addEventListener('beforeunload', cleanUp);
  shellApi.sendReadyToInteract();
}
