import { LoadError } from '@pelora/desktop';

import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';
import type { MainWindowParameters } from './createMainWindow';
import type { OpenedWindow } from './openWindow';

/** Tells the page too whether the system has started the client. */
export function toStartAddress(startUrl: string, isRunnedAuto: boolean): string {
  return isRunnedAuto ? `${startUrl}?isRunnedAuto=1` : startUrl;
}

/** Loads the page once all that it finds at its start is there. */
export async function loadPage(
  { startUrl, userAgent, bridgeStartData, mark }: MainWindowParameters,
  { window, isRunnedAuto, startData, showInitialWindow }: OpenedWindow,
  log: Pick<ShellLog, 'info'>,
): Promise<void> {
  try {
    Object.assign(startData, await bridgeStartData);
    mark('page loads');
    await window.page.load(toStartAddress(startUrl, isRunnedAuto), { userAgent });
    mark('page loaded');
  } catch (error) {
    log.info(`failed to load url: ${errorToJson(error)}`);
    // An empty window tells more than none.
    if (!(error instanceof LoadError && error.code === 'ERR_ABORTED')) showInitialWindow();
  }
}
