import { compareStructural } from 'mobx';

import type { Validation } from '../../contracts/storage';
import { decodeAppSettings } from '../appSettings';
import type { Preferences } from '../catalogue';
import { invalidResult, isPlainObject } from '../fields';
import { validatePreferences } from '../validatePreferences';
import { applyShellClientSettings } from './applyShellClientSettings';

/** What an installation can provide, in the order of the changes. */
export const DESKTOP_STARTUP_PREFERENCE_IDS = [
  'connectionSettings',
  'hardwareNotification',
  'appSettings',
  'notifications',
] as const;
type StartupPreferenceId = (typeof DESKTOP_STARTUP_PREFERENCE_IDS)[number];

export interface ShellImportInputs {
  shellCacheVersion: number;
  clientSettingsFromShell: unknown;
  initial?: Partial<Record<StartupPreferenceId, unknown>>;
  persisted?: Partial<Record<StartupPreferenceId, unknown>>;
}

export type ShellImportChange = {
  [Id in StartupPreferenceId]: { id: Id; state: Preferences[Id] };
}[StartupPreferenceId];

/**
 * The stored preferences that the installation's settings change. Runs before the storage does, on the stored texts as
 * they are, and its result is to be written back in the same way. These texts hold no passwords: the storage would take
 * that for their removal.
 */
export function importShellClientSettings(inputs: ShellImportInputs): Validation<ShellImportChange[]> {
  try {
    if (!isPlainObject(inputs) || inputs.shellCacheVersion !== 1)
      return invalidResult('shellCacheVersion', 'Unsupported shell settings version');
    if (inputs.persisted !== undefined && !isPlainObject(inputs.persisted))
      return invalidResult('persisted', 'Expected persisted preference object');
    const initial = validateDesktopStartupPreferences(inputs.initial, 'initial');
    if (initial.status === 'invalid') return initial;
    const persisted = validateDesktopStartupPreferences(inputs.persisted, 'persisted');
    if (persisted.status === 'invalid') return persisted;
    if (!Object.keys(inputs.persisted ?? {}).every(isStartupPreferenceId))
      return invalidResult('persisted', 'Unknown shell startup preference');

    const applied = applyShellClientSettings(inputs, initial.value, persisted.value);
    if (applied.status === 'invalid') return applied;
    const migrated = validatePreferences('desktop', applied.value, 'migrated');
    if (migrated.status === 'invalid') return migrated;
    const changes = DESKTOP_STARTUP_PREFERENCE_IDS.flatMap((id) => {
      const state = migrated.value[id];
      return state && !compareStructural(state, persisted.value[id]) ? [{ id, state } as ShellImportChange] : [];
    });
    return { status: 'valid', value: changes };
  } catch {
    return invalidResult('$', 'Cannot read shell startup migration inputs');
  }
}

const isStartupPreferenceId = (id: string) => DESKTOP_STARTUP_PREFERENCE_IDS.some((known) => known === id);

/** An unknown theme is no reason to refuse the start. */
function validateDesktopStartupPreferences(values: unknown, label: string): Validation<Partial<Preferences>> {
  if (!isPlainObject(values) || values.appSettings === undefined) return validatePreferences('desktop', values, label);
  const appSettings = decodeAppSettings('desktop', values.appSettings);
  return appSettings.status === 'invalid'
    ? appSettings
    : validatePreferences('desktop', { ...values, appSettings: appSettings.value }, label);
}
