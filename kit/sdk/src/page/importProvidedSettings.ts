import { DEFAULT_NOTIFICATION_SETTINGS } from '@pelora/notifications';
import type { ShellApi } from '@pelora/shell-bridge';

import { STORAGE_SCHEMAS } from '../preferences/catalogue';
import {
  DESKTOP_STARTUP_PREFERENCE_IDS,
  importShellClientSettings,
} from '../preferences/shellSettings/importShellClientSettings';
import { parseJson } from '../storage/storageKeys';

type ProvidingShell = Pick<ShellApi, 'shellCacheVersion' | 'clientSettingsFromShell'>;

const getKey = (id: (typeof DESKTOP_STARTUP_PREFERENCE_IDS)[number]) => STORAGE_SCHEMAS.desktop[id].legacyKeys[0] ?? '';

/**
 * Writes what whoever installed the client has provided into the stored settings. It works on the stored texts, since the
 * storage begins only later. Wrong settings stop the start: they are to be mended, not half applied.
 */
export function importProvidedSettings(
  { shellCacheVersion, clientSettingsFromShell }: ProvidingShell,
  appSettings: object,
): void {
  if (!shellCacheVersion || !clientSettingsFromShell) return;
  const result = importShellClientSettings({
    shellCacheVersion,
    clientSettingsFromShell,
    initial: {
      connectionSettings: { connectionProfiles: {} },
      hardwareNotification: {},
      appSettings,
      notifications: { settings: DEFAULT_NOTIFICATION_SETTINGS, notificationsStack: {} },
    },
    persisted: Object.fromEntries(
      DESKTOP_STARTUP_PREFERENCE_IDS.map((id) => [id, parseJson(localStorage.getItem(getKey(id)))]),
    ),
  });
  if (result.status === 'invalid') {
    throw new Error(result.issues.map(({ path, reason }) => `${path}: ${reason}`).join(', '));
  }
  for (const { id, state } of result.value) localStorage.setItem(getKey(id), JSON.stringify(state));
}
