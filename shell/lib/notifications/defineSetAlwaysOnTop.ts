import type { ShellPlatform, ShellWindow } from '@pelora/desktop';
import { SET_ALWAYS_ON_TOP } from '@pelora/shell-bridge';

import { isEventFromMainFrame } from '../createTrustedIpc';

interface Parameters {
  platform: Pick<ShellPlatform, 'messages' | 'capabilities'>;
  window: ShellWindow;
}

/** Lets the page keep its window above the others. Anybody else is ignored without a word. Returns the end of it. */
export function defineSetAlwaysOnTop({ platform, window }: Parameters): () => void {
  return platform.messages.on(SET_ALWAYS_ON_TOP, (sender, isAlwaysOnTop) => {
    if (!isEventFromMainFrame(sender, window) || typeof isAlwaysOnTop !== 'boolean') return;
    if (platform.capabilities.alwaysOnTop) window.setAlwaysOnTop(isAlwaysOnTop);
  });
}
