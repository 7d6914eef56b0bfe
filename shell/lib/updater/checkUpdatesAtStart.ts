/*
 * Runs one update check after the page has become ready, provided the stored setting allows it; if
 * the page's readiness can't be established, that is logged and no check follows.
 */
import { errorToJson } from '../../utils/errorToJson';
import type { ShellLog } from '../../utils/shellLog';
import type { Updater } from './Updater';
import { hasCheckAtStart, type UpdateSettings } from './updateSettings';

interface Parameters {
  updater: Pick<Updater, 'checkUpdates'>;
  settings: UpdateSettings;
  checkReadyToInteract: () => Promise<void>;
  log: Pick<ShellLog, 'info'>;
}

/** One silent check once the page is in use, unless the user switched it off. */
export async function checkUpdatesAtStart({ updater, settings, checkReadyToInteract, log }: Parameters): Promise<void> {
  if (!hasCheckAtStart(settings)) return;
  try {
    await checkReadyToInteract();
  } catch (error) {
    log.info(`failed to check ready to interact: ${errorToJson(error)}`);
    return;
  }
  // Silences failures only: a version that is found still opens the question.
  await updater.checkUpdates({ showErrorInfo: false });
}
