import type { ShellWindow } from '@pelora/desktop';
import { CHANGE_FULLSCREEN_MODE } from '@pelora/shell-bridge';

import type { OsInfo } from '../../utils/osInfo';
import { sendToPage } from '../sendToPage';

/** Tells the page whether its window can be seen, and whether it fills the screen. */
export function defineVisibilityEvents(window: ShellWindow, { isMac }: Pick<OsInfo, 'isMac'>): () => void {
  const { page } = window;
  let hasTold = false;
  const tell = (isVisible: boolean) => () => {
    hasTold = true;
    sendToPage(page, 'visible-changed', isVisible);
  };
  const removals = [
    // A new page knows only how the client was started, and one that believes itself hidden never leaves its loader.
    page.on('finish-load', () => {
      const isSeen = window.isVisible() && (isMac || !window.isMinimized());
      // A window that has never been shown may only be waiting for its first frame.
      if (isSeen || hasTold) tell(isSeen)();
    }),
    window.on('show', tell(true)),
    window.on('hide', tell(false)),
    window.on('enter-full-screen', () => {
      sendToPage(page, CHANGE_FULLSCREEN_MODE, true);
      tell(true)();
    }),
    window.on('leave-full-screen', () => sendToPage(page, CHANGE_FULLSCREEN_MODE, false)),
  ];
  if (!isMac)
    removals.push(
      window.on('minimize', tell(false)),
      window.on('restore', tell(true)),
      window.on('maximize', tell(true)),
    );
  return () => {
    for (const remove of removals) remove();
  };
}
