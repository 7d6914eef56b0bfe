/*
 * Works out which desktop preferences the provided settings change. The raw input is decoded by
 * its field description, then merged with the initial and persisted values, which together tell
 * whether the user has made a choice. Preferences to which nothing applies are left out, so an
 * empty object means that there is nothing to change.
 */
import type { Validation } from '../../contracts/storage';
import type { Preferences } from '../catalogue';
import { decodeDto, invalidResult } from '../fields';
import { mergeDefinedEntries, validatePreferences } from '../validatePreferences';
import { mergeShellAppSettings } from './appSettings';
import { SHELL_CLIENT_SETTINGS_FIELDS, shouldApplyShellSetting } from './clientSettings';
import { mergeShellConnectionSettings } from './connectionSettings';
import { applyProvisionedNotificationSwitches, findMissingGroupPrefix } from './notificationGroups';

/** The settings that came with the installation, as the shell read them, and the version of their form. */
export interface ShellSettingsInputs {
  shellCacheVersion?: number;
  clientSettingsFromShell?: unknown;
}

/** The preferences that the provided settings change, each as a whole record. */
export function applyShellClientSettings(
  { shellCacheVersion, clientSettingsFromShell }: ShellSettingsInputs,
  initial: Partial<Preferences>,
  persisted: Partial<Preferences>,
): Validation<Partial<Preferences>> {
  // With neither version nor settings there is nothing to do. Settings without a version, or with
  // one other than 1, are refused, while version 1 without settings changes nothing.
  if (shellCacheVersion === undefined && clientSettingsFromShell === undefined) return { status: 'valid', value: {} };
  if (shellCacheVersion !== 1) return invalidResult('shellCacheVersion', 'Unsupported shell settings version');
  if (clientSettingsFromShell === undefined) return { status: 'valid', value: {} };
  const decoded = decodeDto(clientSettingsFromShell, SHELL_CLIENT_SETTINGS_FIELDS);
  if (decoded.status === 'invalid') return decoded;
  const { settings = {} } = decoded.value;
  const missingPrefix = findMissingGroupPrefix(settings, initial.notifications);
  if (missingPrefix !== undefined)
    return invalidResult('initial.notifications', `Missing notification catalog for ${missingPrefix}`);

  // Either helper gives undefined when none of its settings apply; that preference then stays out
  // of the changes below.
  const merged = validatePreferences(
    'desktop',
    {
      connectionSettings: mergeShellConnectionSettings(
        decoded.value,
        initial.connectionSettings ?? {},
        persisted.connectionSettings ?? {},
      ),
      appSettings: mergeShellAppSettings(settings, initial.appSettings, persisted.appSettings),
    },
    'shell',
  );
  if (merged.status === 'invalid') return merged;

  const changes: Partial<Preferences> = {};
  const { connectionSettings, appSettings } = merged.value;
  if (connectionSettings)
    changes.connectionSettings = mergeDefinedEntries(persisted.connectionSettings, connectionSettings);
  // The merged record holds just the settings an installation can provide, so the persisted one
  // must lie beneath it, or entries such as mode would be lost.
  if (appSettings) changes.appSettings = mergeDefinedEntries(persisted.appSettings, appSettings);

  const isActive = persisted.hardwareNotification?.isActiveHardwareNotification;
  // Equal values count as no choice, also when both are undefined. With true initially and false
  // persisted, a provided true applies only if it may overwrite.
  const isInitial = isActive === initial.hardwareNotification?.isActiveHardwareNotification;
  if (shouldApplyShellSetting(settings.hardwareNotification, isInitial, isActive))
    changes.hardwareNotification = {
      ...persisted.hardwareNotification,
      isActiveHardwareNotification: settings.hardwareNotification?.value,
    };

  const notifications = applyProvisionedNotificationSwitches(settings, initial.notifications, persisted.notifications);
  if (notifications) changes.notifications = notifications;
  return { status: 'valid', value: changes };
}
