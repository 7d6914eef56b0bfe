/*
 * Packs the shell's log files and the exported notifications into one archive and saves it, with
 * every awaited step inside one try block, so the returned promise gives callers no sign of a
 * failure.
 */
import { createDebugLogger } from '@pelora/features';
import type { NotificationExportRecord } from '@pelora/notifications';
import type { ShellApi } from '@pelora/shell-bridge';

import { saveFile } from '../shared';
import { createArchive } from './createArchive';

export type ExportedNotifications = Record<string, NotificationExportRecord>;

const debug = createDebugLogger('saveLogsAndNotifications');

/** Saves logs.zip, with the log files that the shell has. A failure is only logged. */
export async function saveLogsAndNotifications(
  shellApi: Pick<ShellApi, 'getLogFiles'>,
  exported: ExportedNotifications,
): Promise<void> {
  try {
    const { mainLogFile, mainOldLogFile } = await shellApi.getLogFiles();
    // Spreading an undefined value adds no key, so a log that the shell doesn't have gets no
    // entry; with neither log, the archive still holds notifications.json.
    const body = await createArchive({
      ...(mainLogFile && { 'main.log': mainLogFile }),
      ...(mainOldLogFile && { 'main.old.log': mainOldLogFile }),
      'notifications.json': new TextEncoder().encode(JSON.stringify(exported)),
    });
    saveFile({ body, type: 'zip', fileName: 'logs.zip' });
  } catch (error) {
    debug('error', error);
  }
}
