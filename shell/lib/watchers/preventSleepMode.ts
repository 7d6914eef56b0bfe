import type { ShellPlatform, ShellWindow } from '@pelora/desktop';
import { CALL_STATUS } from '@pelora/shell-bridge';

import type { TrustedIpc } from '../createTrustedIpc';

type PowerOf = Pick<ShellPlatform, 'power' | 'capabilities'>;

/** Keeps the display awake from the one call to the other, where the desktop lets us. */
function resolvePreventSleepMode({ power, capabilities }: PowerOf) {
  let blockerId: number | undefined;

  function stopPreventSleepMode() {
    if (blockerId !== undefined && power.isBlockerActive(blockerId)) power.stopBlocker(blockerId);
    blockerId = undefined;
  }

  function startPreventSleepMode() {
    stopPreventSleepMode();
    if (capabilities.displayBlocker) blockerId = power.startDisplayBlocker();
  }

  return { startPreventSleepMode, stopPreventSleepMode };
}

interface Parameters {
  platform: PowerOf;
  window: ShellWindow;
  ipc: Pick<TrustedIpc, 'onPageMessage'>;
  showWindow: () => void;
}

/** The display stays awake during a call, and the window comes forward when the call ends. */
export function defineCallStatus({ platform, window, ipc, showWindow }: Parameters): () => void {
  const { startPreventSleepMode, stopPreventSleepMode } = resolvePreventSleepMode(platform);
  ipc.onPageMessage(CALL_STATUS, (status) => {
    const { isCallActive } = (status ?? {}) as Record<string, unknown>;
    if (isCallActive === true) startPreventSleepMode();
    if (isCallActive !== false) return;
    showWindow();
    stopPreventSleepMode();
  });
  // A page that is loaded anew has lost its call, and never says so.
  const removeLoadListener = window.page.on('start-loading', stopPreventSleepMode);
  return () => {
    removeLoadListener();
    stopPreventSleepMode();
  };
}
