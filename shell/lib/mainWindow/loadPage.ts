import { LoadError } from '@pelora/desktop';

import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';
import type { MainWindowParameters } from './createMainWindow';
import type { OpenedWindow } from './openWindow';

/** Loads the page once all that it finds at its start is there. */
export async function loadPage(
  { startUrl, userAgent, bridgeStartData, mark }: MainWindowParameters,
  { window, isRunnedAuto, startData, showInitialWindow }: OpenedWindow,
  log: Pick<ShellLog, 'info'>,
): Promise<void> {
  try {
    Object.assign(startData, await bridgeStartData);
    mark('page loads');
    await window.page.load(isRunnedAuto ? `${startUrl}?isRunnedAuto=1` : startUrl, { userAgent });
    mark('page loaded');
  } catch (error) {
    log.info(`failed to load url: ${errorToJson(error)}`);
    // An empty window tells more than none.
    if (!(error instanceof LoadError && error.code === 'ERR_ABORTED')) showInitialWindow();
  }
}
