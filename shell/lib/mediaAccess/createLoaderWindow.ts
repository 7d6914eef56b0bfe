/*
 * Opens a small window on the loader page and returns it at once, while the page is still loading.
 * It is shown when its first frame is ready, or when loading fails. The caller owns it and has to
 * close it.
 */
import { LoadError, type ShellPlatform, type ShellWindow } from '@pelora/desktop';

import { errorToJson } from '../../utils/errorToJson';
import { isAllowedNavigationURL } from '../../utils/ownAddresses';
import type { ShellLog } from '../../utils/shellLog';

export interface LoaderWindowParameters {
  platform: Pick<ShellPlatform, 'createWindow'>;
  title: string;
  minWidth: number;
  minHeight: number;
  icon: string;
  startUrl: string;
  log: Pick<ShellLog, 'info'>;
}

/** Stands behind the system's questions, until there is a main window. */
export function createLoaderWindow({ platform, startUrl, log, ...options }: LoaderWindowParameters): ShellWindow {
  const { title, minWidth, minHeight, icon } = options;
  const window = platform.createWindow({
    title,
    width: minWidth,
    height: minHeight,
    minWidth,
    minHeight,
    useContentSize: true,
    backgroundColor: '#202020',
    icon,
    page: {},
  });
  const show = () => {
    // A failed load may be reported after the window was closed, and then there is nothing left to
    // show.
    if (!window.isDestroyed()) window.show();
  };
  const forgetShow = window.once('ready-to-show', show);
  // A window closed before its first frame drops the waiting listener.
  window.once('closed', forgetShow);
  window.page.on('will-navigate', (request, url) => {
    if (!isAllowedNavigationURL(url, startUrl)) request.prevent();
  });
  window.page.load(startUrl).catch((error: unknown) => {
    log.info(`failed to load url: ${errorToJson(error)}`);
    // An aborted load doesn't bring up the window, while other failures show it even without its
    // page.
    if (!(error instanceof LoadError && error.code === 'ERR_ABORTED')) show();
  });
  return window;
}
