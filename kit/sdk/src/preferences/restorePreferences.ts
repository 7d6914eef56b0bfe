import type { Validation } from '../contracts/storage';
import { AppMode, restoreAppSettings } from './appSettings';
import type { Preferences } from './catalogue';
import { importOrmaSettings } from './directorySettings';
import { invalidResult, isPlainObject } from './fields';
import { resolveLocale, type LocaleContext } from './locale';
import { applyShellClientSettings, type ShellSettingsInputs } from './shellSettings/applyShellClientSettings';
import { mergeDefinedEntries, validatePreferences } from './validatePreferences';

export interface RestoreInputs extends ShellSettingsInputs {
  variant: string;
  /** Preferences to begin with, by id. */
  initial?: unknown;
  /** Preferences as the last run left them, by id. */
  persisted?: unknown;
  /** Of the client that runs now. */
  appVersion?: string;
  locale?: LocaleContext;
  /** For who hasn't chosen a theme yet. */
  initialThemeMode?: unknown;
  /** Settings of the directory system, where one is installed. */
  orma?: unknown;
}

export interface RestoredPreferences {
  preferences: Partial<Preferences>;
  /** Belongs to this run alone: never to be stored. */
  runtime: { appVersionPrev?: string };
}

/** Decides with which settings the page starts. It only computes: nothing is read or written here. */
export function restorePreferences(inputs: RestoreInputs): Validation<RestoredPreferences> {
  try {
    if (!isPlainObject(inputs)) return invalidResult('$', 'Expected restore parameter object');
    // The web variant also reads the page's address. It is not part of this client.
    if (inputs.variant !== 'desktop') return invalidResult('variant', 'Unknown application variant');
    const initial = validatePreferences(inputs.initial, 'initial');
    if (initial.status === 'invalid') return initial;
    const persisted = validatePreferences(inputs.persisted, 'persisted');
    if (persisted.status === 'invalid') return persisted;
    if (inputs.appVersion !== undefined && typeof inputs.appVersion !== 'string')
      return invalidResult('appVersion', 'Expected current application version');
    const provided = restoreWithShellSettings(inputs, initial.value, persisted.value);
    if (provided.status === 'invalid') return provided;
    const adjusted = importOrmaSettings(inputs.orma, provided.value);
    if (adjusted.status === 'invalid') return adjusted;
    return mergePreferences(inputs, initial.value, adjusted.value);
  } catch {
    return invalidResult('$', 'Cannot read restore inputs');
  }
}

function mergePreferences(
  { locale: context, initialThemeMode, appVersion }: RestoreInputs,
  initial: Partial<Preferences>,
  persisted: Partial<Preferences>,
): Validation<RestoredPreferences> {
  const locale = resolveLocale(context, persisted.locale);
  if (locale.status === 'invalid') return locale;
  const appSettings = restoreAppSettings({
    persisted: mergeDefinedEntries(initial.appSettings, persisted.appSettings),
    initialThemeMode,
  });
  if (appSettings.status === 'invalid') return appSettings;

  const merged: Partial<Preferences> = {
    ...initial,
    ...persisted,
    locale: locale.value ?? persisted.locale ?? initial.locale,
    appSettings: mergeDefinedEntries(appSettings.value, { appVersion }),
    connectionSettings: mergeRecords(initial.connectionSettings, persisted.connectionSettings),
    hardwareNotification: mergeRecords(initial.hardwareNotification, persisted.hardwareNotification),
  };
  if (initial.notifications && persisted.notifications) {
    const groups = { ...initial.notifications.settings.groups, ...persisted.notifications.settings.groups };
    merged.notifications = { ...persisted.notifications, settings: { groups } };
  }
  const preferences = validatePreferences(merged, 'restored');
  if (preferences.status === 'invalid') return preferences;
  const runtime = { appVersionPrev: findPreviousVersion(persisted.appSettings) };
  return { status: 'valid', value: { preferences: preferences.value, runtime } };
}

const mergeRecords = <Value extends object>(initial?: Value, persisted?: Value): Value | undefined =>
  initial || persisted ? mergeDefinedEntries(initial, persisted) : undefined;

/** A set-up that was given up halfway doesn't count as a run of its version. */
function findPreviousVersion({ mode, appVersion }: Preferences['appSettings'] = {}): string | undefined {
  return mode === AppMode.INITIAL_SETUP || !appVersion ? undefined : appVersion;
}

function restoreWithShellSettings(
  inputs: ShellSettingsInputs,
  initial: Partial<Preferences>,
  persisted: Partial<Preferences>,
): Validation<Partial<Preferences>> {
  const applied = applyShellClientSettings(inputs, initial, persisted);
  if (applied.status === 'invalid') return applied;
  const changes = validatePreferences(applied.value, 'shell');
  if (changes.status === 'invalid') return changes;
  const { notifications } = changes.value;
  const restored = { ...persisted, ...changes.value };
  if (notifications) {
    const stack = persisted.notifications ?? initial.notifications ?? notifications;
    restored.notifications = { ...notifications, notificationsStack: stack.notificationsStack };
  }
  return { status: 'valid', value: restored };
}
