/*
 * Turns initial and persisted preferences into one validated set for the start. Both are validated
 * first; on desktop the persisted set then passes through the shell settings and the directory
 * import, so their changes enter the merge as if they had been stored. The merge lays persisted
 * values over initial ones and, on the web, puts those of the address on top. A step that comes
 * back invalid ends the run, and its issues become the result.
 */
import type { Validation } from '../contracts/storage';
import { APPLICATION_VARIANTS, type ApplicationVariant } from '../contracts/variants';
import { AppMode, restoreAppSettings } from './appSettings';
import type { Preferences } from './catalogue';
import { importOrmaSettings } from './directorySettings';
import { invalidResult, isPlainObject } from './fields';
import { resolveLocale, type LocaleContext } from './locale';
import { applyShellClientSettings, type ShellSettingsInputs } from './shellSettings/applyShellClientSettings';
import { readUrlConnectionParameters } from './urlParameters';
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
  /** What the address of the web page says. */
  url?: unknown;
}

export interface RestoredPreferences {
  preferences: Partial<Preferences>;
  /** Belongs to this run alone: never to be stored. */
  runtime: { appVersionPrev?: string };
}

/** Decides with which settings the page starts. It only computes: nothing is read or written here. */
export function restorePreferences(inputs: RestoreInputs): Validation<RestoredPreferences> {
  // Reading an input can run a getter that throws. The catch turns that into an issue, so the
  // caller has one kind of failure to handle.
  try {
    if (!isPlainObject(inputs)) return invalidResult('$', 'Expected restore parameter object');
    const variant = APPLICATION_VARIANTS.find((known) => known === inputs.variant);
    if (!variant) return invalidResult('variant', 'Unknown application variant');

    const initial = validatePreferences(variant, inputs.initial, 'initial');
    if (initial.status === 'invalid') return initial;
    const persisted = validatePreferences(variant, inputs.persisted, 'persisted');
    if (persisted.status === 'invalid') return persisted;
    if (variant !== 'desktop') return mergePreferences(variant, inputs, initial.value, persisted.value);

    if (inputs.appVersion !== undefined && typeof inputs.appVersion !== 'string')
      return invalidResult('appVersion', 'Expected current application version');
    const provided = restoreWithShellSettings(inputs, initial.value, persisted.value);
    if (provided.status === 'invalid') return provided;
    // The import gets the persisted settings with the shell's changes already in them, so its
    // output, not the shell's, is what reaches the merge.
    const adjusted = importOrmaSettings(inputs.orma, provided.value);
    if (adjusted.status === 'invalid') return adjusted;
    return mergePreferences(variant, inputs, initial.value, adjusted.value);
  } catch {
    return invalidResult('$', 'Cannot read restore inputs');
  }
}

function mergePreferences(
  variant: ApplicationVariant,
  { locale: context, initialThemeMode, appVersion, url }: RestoreInputs,
  initial: Partial<Preferences>,
  persisted: Partial<Preferences>,
): Validation<RestoredPreferences> {
  const locale = resolveLocale(context, persisted.locale);
  if (locale.status === 'invalid') return locale;
  const appSettings = restoreAppSettings({
    variant,
    persisted: mergeDefinedEntries(initial.appSettings, persisted.appSettings),
    initialThemeMode,
  });
  if (appSettings.status === 'invalid') return appSettings;

  // The two spreads replace whole records, so a partial persisted record would hide the rest of
  // the initial one. The records named below are therefore merged by entry: an initial volume of
  // 50 and a persisted isAutoRun of false both remain. The running client's version goes over the
  // stored one.
  const merged: Partial<Preferences> = {
    ...initial,
    ...persisted,
    locale: locale.value ?? persisted.locale ?? initial.locale,
    appSettings: mergeDefinedEntries(appSettings.value, { appVersion }),
    connectionSettings: mergeRecords(initial.connectionSettings, persisted.connectionSettings),
    hardwareNotification: mergeRecords(initial.hardwareNotification, persisted.hardwareNotification),
  };
  if (initial.notifications && persisted.notifications) {
    // Groups are merged by id, and a persisted group replaces its initial namesake whole. Groups
    // that are new in the initial set still appear, while the stack comes from the persisted side.
    const groups = { ...initial.notifications.settings.groups, ...persisted.notifications.settings.groups };
    merged.notifications = { ...persisted.notifications, settings: { groups } };
  }
  if (variant === 'web') {
    const addressed = readUrlConnectionParameters(url, merged);
    if (addressed.status === 'invalid') return addressed;
    // Assigned after the merge, so what the address says wins over both initial and persisted
    // values.
    Object.assign(merged, addressed.value);
  }

  // The merge and the address can make combinations that neither validated input had, so the whole
  // is validated again.
  const preferences = validatePreferences(variant, merged, 'restored');
  if (preferences.status === 'invalid') return preferences;
  // This has to come from the persisted settings, as the merged ones already carry the current
  // version: with 4.30.0 stored and 4.33.1 running, it gives 4.30.0.
  const runtime = { appVersionPrev: findPreviousVersion(persisted.appSettings) };
  return { status: 'valid', value: { preferences: preferences.value, runtime } };
}

/**
 * When both sides are absent the result is undefined rather than an empty record.
 */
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
  const changes = validatePreferences('desktop', applied.value, 'shell');
  if (changes.status === 'invalid') return changes;
  const { notifications } = changes.value;
  // Whole records are replaced here, so each change must already contain the persisted entries
  // that are to stay.
  const restored = { ...persisted, ...changes.value };
  if (notifications) {
    // Provided switches change the settings of notifications, not the messages. The stack is
    // therefore the persisted one, else the initial one, and that of the changed record only when
    // there is neither.
    const stack = persisted.notifications ?? initial.notifications ?? notifications;
    restored.notifications = { ...notifications, notificationsStack: stack.notificationsStack };
  }
  return { status: 'valid', value: restored };
}
