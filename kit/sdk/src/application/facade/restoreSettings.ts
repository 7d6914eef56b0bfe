/*
 * Works out the locale inputs and the preferences that the application starts with, from
 * configuration, platform hooks and storage. Initial values are validated first and then joined
 * with the stored ones; both results pass through unwrapRestored, which turns an invalid one into
 * an error.
 */
import { normalizeNotificationsState } from '@pelora/notifications';
import { LOCALES } from '@pelora/translations';

import type { Validation } from '../../contracts/storage';
import type { ApplicationVariant } from '../../contracts/variants';
import { PREFERENCE_IDS, type Preferences } from '../../preferences/catalogue';
import { invalidResult } from '../../preferences/fields';
import type { LocaleContext } from '../../preferences/locale';

import { restorePreferences, type RestoredPreferences } from '../../preferences/restorePreferences';
import { validatePreferences } from '../../preferences/validatePreferences';
import type { PreferencesStorage } from '../../storage/LegacyCompatibleStorageOwner';
import type { ApplicationConfig, ApplicationPlatformHooks } from './configuration';

export function createLocaleContext(
  { restore = {} }: ApplicationConfig,
  { getInitialLocale, getBrowserLocales }: ApplicationPlatformHooks,
): LocaleContext {
  const { locale = {} } = restore;
  // The last two fields follow the spread so that a configured value wins, and the platform is
  // asked only when there is none.
  return {
    supportedLocales: LOCALES,
    defaultLocale: 'ru',
    ...locale,
    localeDesired: locale.localeDesired ?? getInitialLocale?.(),
    browserLocales: locale.browserLocales ?? getBrowserLocales?.(),
  };
}

/** The settings that the page starts with. Stored ones that can't be read stop the start: nothing may overwrite them. */
export function restoreSettings(
  variant: ApplicationVariant,
  { restore = {}, appSettingsInitialState }: ApplicationConfig,
  storage: PreferencesStorage | undefined,
  locale: LocaleContext,
): RestoredPreferences {
  const persisted = readPreferences(storage);
  // The two sources are not merged: restore.initial, when given, hides appSettingsInitialState.
  const given = restore.initial ?? (appSettingsInitialState ? { appSettings: appSettingsInitialState } : {});
  const initial = unwrapRestored(validateInitial(variant, given));
  const notifications = variant === 'desktop' ? normalizeNotificationsState(initial.notifications) : undefined;
  // Variant, stored values and locale come after the spread, so nothing in restore replaces them.
  return unwrapRestored(
    restorePreferences({ ...restore, initial: { ...initial, notifications }, variant, persisted, locale }),
  );
}

function readPreferences(storage?: PreferencesStorage): Record<string, unknown> {
  const ids = storage ? PREFERENCE_IDS : [];
  const entries = ids.map((id) => [id, storage?.read(id)] as const);
  // An id without a stored value is left out, while a stored null is kept.
  return Object.fromEntries(entries.filter(([, value]) => value !== undefined));
}

function validateInitial(variant: ApplicationVariant, preferences: unknown): Validation<Partial<Preferences>> {
  // A throw while reading the inputs becomes an invalid result and so ends in the same error as a
  // bad value.
  try {
    return validatePreferences(variant, preferences, 'initial');
  } catch {
    return invalidResult('$', 'Cannot read restore inputs');
  }
}

function unwrapRestored<Value>(result: Validation<Value>): Value {
  if (result.status === 'valid') return result.value;
  // The message is the same for every failure; the details are in the cause.
  throw new Error('Invalid application settings restore', { cause: result.issues });
}
