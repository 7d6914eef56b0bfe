/*
 * Exercises the language store as a screen would: choose a locale, read texts in both channels,
 * and listen for changes. The middle tests fix the order of notifications when a listener changes
 * the locale, removes another or throws. The last two cover what remains after destroy and which
 * options are refused at creation.
 */
import { expect, test, vi } from 'vitest';

import { createIntlStore } from './createIntlStore';

/**
 * German has no texts here but must be listed, because the locales that can be chosen are the keys
 * of this catalogue.
 */
const catalogs = { en: { hi: 'Hello {name}' }, ru: { hi: 'Привет, {name}' }, de: {} };
const uiCatalogs = { en: { hi: 'Close' }, ru: { hi: 'Закрыть' }, de: { hi: 'Zu' } };
const hi = { id: 'hi' };

test('both channels speak the chosen language, or else the default one', () => {
  const { state, translations, executableActions } = createIntlStore({
    catalogs,
    uiCatalogs,
    defaultLocale: 'en',
    initialLocale: 'RU',
  });
  const say = () => [state.locale, state.formatMessage(hi, { name: 'Ann' }), translations.formatMessage(hi)];
  expect(say()).toEqual(['ru', 'Привет, Ann', 'Закрыть']);
  // Portuguese isn't in the catalogues, so the default takes over; the earlier 'ru' isn't kept.
  executableActions.setLocale.execute('pt');
  expect(say()).toEqual(['en', 'Hello Ann', 'Close']);
  // A regional locale is served by its language: 'de-CH' becomes 'de'.
  executableActions.setLocale.execute('de-CH');
  expect(translations.getLocale()).toBe('de');
  executableActions.setLocale.execute(undefined);
  expect(state.getLocale()).toBe('en');
});

test('a listener that changes the locale again spares the others the one in between', () => {
  const { state, translations, executableActions } = createIntlStore({ catalogs, defaultLocale: 'en' });
  const log: string[] = [];
  state.subscribe(() => {
    log.push(`first ${state.locale}`);
    // Starts a second round inside the first. That round tells both listeners of 'de'; back in the
    // first one, the language is no longer 'ru', so the loop ends before the second listener is
    // called for it.
    if (state.locale === 'ru') executableActions.setLocale.execute('de');
  });
  translations.subscribe(() => log.push(`second ${state.locale}`));
  executableActions.setLocale.execute('ru');
  expect(log).toEqual(['first ru', 'first de', 'second de']);
});

test('a broken listener keeps nothing from the others', () => {
  const { state, executableActions } = createIntlStore({ catalogs, defaultLocale: 'en' });
  const failure = new Error('no menu');
  const listener = vi.fn<() => void>();
  const onError = vi.fn<(error: unknown) => void>();
  state.subscribe(() => {
    // Defined further down, which works because the listener runs only when the locale changes. It
    // removes a listener that the running round has already counted in, and that one must still be
    // skipped.
    removeGone();
    throw failure;
  });
  const gone = vi.fn<() => void>();
  const removeGone = state.subscribe(gone);
  state.subscribe(listener);
  executableActions.setLocale.execute('ru', { onError });
  expect([listener.mock.calls.length, gone.mock.calls.length]).toEqual([1, 0]);
  // The thrown error arrives wrapped in one AggregateError after all listeners had their turn.
  expect(onError).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ message: 'Intl subscriptions failed', errors: [failure] }),
  );
});

test('after the end the last texts can still be read, and nothing more', () => {
  const report = vi.fn<(text: string) => void>();
  const onError = vi.fn<(error: unknown) => void>();
  const { state, executableActions, destroy } = createIntlStore({
    catalogs,
    defaultLocale: 'en',
    coreApi: { onError: report },
  });
  state.formatMessage({ id: 'missing' });
  destroy();
  // The same missing text again, but after the end, so the count of reports stays at one.
  state.formatMessage({ id: 'missing' });
  expect(report).toHaveBeenCalledTimes(1);
  expect(state.formatMessage(hi, { name: 'Ann' })).toBe('Hello Ann');
  executableActions.setLocale.execute('ru', { onError });
  expect(onError.mock.calls).toEqual([[new Error('Intl Store is destroyed')]]);
  expect(() => state.subscribe(() => {})).toThrow('Intl Store is destroyed');
});

// Each row replaces one part of valid options. The type is just `object` so that wrong values get
// past the compiler. In the row with `uiCatalogs`, 'ru' and 'de' can be chosen but have no texts
// for the interface.
test.each<[options: object, message: string]>([
  [{ catalogs: [] }, 'Intl catalogs must be an object'],
  [{ catalogs: { 'en ': {} } }, 'Invalid Intl catalog locale'],
  [{ catalogs: { en: null } }, 'Intl messages must be an object'],
  [{ catalogs: { en: { hi: 1 } } }, 'Intl messages must contain strings'],
  [{ defaultLocale: 'fr' }, 'Intl catalogs must cover the default and both formatting channels'],
  [{ uiCatalogs: { en: {} } }, 'Intl catalogs must cover the default and both formatting channels'],
  [{ initialLocale: 1 }, 'Intl initial locale must be a string'],
])('%o is refused', (options, message) => {
  expect(() => createIntlStore({ catalogs, defaultLocale: 'en', ...options })).toThrow(message);
});
