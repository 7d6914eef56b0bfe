import { getStore, type SettingsStore } from './getStore';

/** Opens the shell's own settings. */
export const getAppSettings = (folder: string): SettingsStore =>
  getStore({ folder, name: 'Settings', fileExtension: '' });

const IS_SUBSEQUENT_LAUNCH = 'isSubsequentLaunch';

/** Whether the client has run before; from now on it has. */
export function processSubsequentLaunch(settings: SettingsStore): boolean {
  const stored = settings.get(IS_SUBSEQUENT_LAUNCH);
  settings.set(IS_SUBSEQUENT_LAUNCH, true);
  return stored === true || stored === 'true';
}
