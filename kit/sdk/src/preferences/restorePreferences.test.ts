/*
 * Runs the restoring of preferences with the real schemas and nothing mocked, and compares the
 * outcome. The restore helper fills in the desktop variant and throws on an invalid result, so
 * tests of a successful start can read the value directly. The last table calls restorePreferences
 * itself, because there the issues are what is checked.
 */
import { expect, test } from 'vitest';

import { matchLocale, type LocaleContext } from './locale';
import { restorePreferences, type RestoreInputs } from './restorePreferences';

const LOCALES = ['en', 'vi-VN', 'ru', 'de', 'fr', 'es', 'zh'];
const context: LocaleContext = { supportedLocales: LOCALES, defaultLocale: 'en' };

function restore(inputs: Partial<RestoreInputs>) {
  const result = restorePreferences({ variant: 'desktop', ...inputs });
  if (result.status === 'invalid') throw new Error(JSON.stringify(result.issues));
  return result.value;
}

// Matching works both ways: 'VI' reaches the longer 'vi-VN', while ' DE-at ' is trimmed and falls
// back to the shorter 'de'. Blank or unsupported text gives undefined, not a default.
test.each([
  ['VI', 'vi-VN'],
  [' DE-at ', 'de'],
  ['zh-Hant-TW', 'zh'],
  ['pt-BR', undefined],
  ['  ', undefined],
])('the locale "%s" is served by %s', (locale, served) => {
  expect(matchLocale(locale, LOCALES)).toBe(served);
});

// The rows go down the order of precedence. 'pt' matches nothing in LOCALES, so the second row
// falls from the desired locale to the stored 'fr', and the third passes over 'pt' to 'es'.
test.each<[string, Partial<LocaleContext>, stored: string | undefined, chosen: string]>([
  ['desired', { localeDesired: 'DE-at', browserLocales: ['es'] }, 'fr', 'de'],
  ['stored', { localeDesired: 'pt', browserLocales: ['es'] }, 'fr', 'fr'],
  ["browser's", { browserLocales: ['pt', 'es'] }, undefined, 'es'],
  ['default', {}, undefined, 'en'],
])('the %s locale', (_title, choice, locale, chosen) => {
  expect(restore({ locale: { ...context, ...choice }, persisted: { locale } }).preferences.locale).toBe(chosen);
});

test('what the user has stored counts more than what the client begins with', () => {
  const groupOf = (id: string, active: boolean) => ({ [id]: { id, items: { a: { id: 'a', active } } } });
  const notificationsOf = (groups: object) => ({ settings: { groups }, notificationsStack: {} });
  const { preferences, runtime } = restore({
    appVersion: '4.33.1',
    initialThemeMode: 'light',
    initial: {
      appSettings: { isAutoRun: true, volumeAudio: 50 },
      notifications: notificationsOf({ ...groupOf('old', true), ...groupOf('new', true) }),
    },
    persisted: {
      appSettings: { isAutoRun: false, appVersion: '4.30.0', mode: 'WORKSPACE' },
      notifications: notificationsOf(groupOf('old', false)),
      connectionSettings: { displayName: 'Ann' },
    },
  });
  // The volume of 50 survives because the stored record has none, while isAutoRun follows the
  // stored false. Group 'old' stays off as stored, and 'new', known only to the client, is added.
  expect(preferences).toEqual({
    appSettings: { isAutoRun: false, volumeAudio: 50, appVersion: '4.33.1', mode: 'WORKSPACE', themeMode: 'light' },
    notifications: {
      settings: { groups: { ...groupOf('old', false), ...groupOf('new', true) } },
      notificationsStack: { _stack: {} },
    },
    connectionSettings: { displayName: 'Ann' },
  });
  expect(runtime).toEqual({ appVersionPrev: '4.30.0' });
});

test('a set-up given up halfway is no earlier version', () => {
  const appSettings = { appVersion: '4.30.0', mode: 'INITIAL_SETUP' };
  expect(restore({ persisted: { appSettings } }).runtime.appVersionPrev).toBeUndefined();
});

const orma = { phoneNumber: '1001', pswd: 'secret', serverIP: '10.0.0.1', spostname: 'Head', objID: 'o1' };
const persisted = { connectionSettings: { displayName: 'Ann' } };

test('an account of the directory system replaces all profiles', () => {
  // The stored 'Ann' gives way to spostname, and objID serves as the profile's key, its uuid and
  // the current profile at once.
  expect(restore({ orma, persisted }).preferences.connectionSettings).toEqual({
    displayName: 'Head',
    currentConnectionProfile: 'o1',
    connectionProfiles: {
      _items: {
        o1: {
          uuid: 'o1',
          profileName: 'Head: 10.0.0.1',
          sipServerUrl: '10.0.0.1',
          isRegisteredUser: true,
          enteredName: '1001',
          enteredPassword: 'secret',
        },
      },
    },
  });
  // Without a password the directory record is passed over and 'Ann' stays; it doesn't stop the
  // start, as the empty objID below does.
  expect(restore({ orma: { ...orma, pswd: '' }, persisted }).preferences).toMatchObject(persisted);
});

test.each<[inputs: object, path: string, reason: string]>([
  [{ variant: 'mobile' }, 'variant', 'Unknown application variant'],
  [{ initial: [] }, 'initial', 'Expected preferences object'],
  [{ persisted: { unknown: 1 } }, 'persisted.unknown', 'Unknown preference schema'],
  [{ persisted: { appSettings: { mode: 'x' } } }, 'persisted.appSettings$.mode', 'Unsupported value'],
  [{ appVersion: 4 }, 'appVersion', 'Expected current application version'],
  [{ locale: { ...context, more: 1 } }, 'locale', 'Unknown locale context field'],
  [{ locale: { ...context, defaultLocale: 'pt' } }, 'locale', 'Invalid locale context'],
  [{ orma: { ...orma, objID: '' } }, 'orma.objID', 'Valid ORMA settings require a profile identifier'],
])('%o stops the start', (inputs, path, reason) => {
  // The row is spread last, so that 'mobile' can replace the variant. For a nested fault the
  // schema's own path, '$.mode', is appended to that of the preference.
  const result = restorePreferences({ variant: 'desktop', ...inputs });
  expect(result).toEqual({ status: 'invalid', issues: [{ path, reason }] });
});
