/*
 * Checks that the merged text tables and the descriptors that point into them agree. The tests
 * compare ids, texts and language lists across the package's tables and those of the application
 * channel, with English as the yardstick. The lists of permitted gaps are written out here, so a
 * new gap has to be entered by hand.
 */
import { expect, test } from 'vitest';

import { mergeTexts } from './catalogue';
import {
  applicationMessagesDescriptors,
  catalogs,
  getMessageDescriptor,
  locale,
  LOCALES,
  messagesDescriptors,
  termsTranslations,
  translationsActions,
  uiCatalogs,
} from './index';

test('where actions and terms share an id, the text of the terms holds', () => {
  // The two texts must differ, or the next check could not tell which source won.
  expect(translationsActions.ru.edit).not.toBe(termsTranslations.ru.edit);
  // In `locale` the terms win because `mergeTexts` gets them after the actions.
  expect([locale.ru.edit, catalogs.ru.edit]).toEqual([termsTranslations.ru.edit, termsTranslations.ru.edit]);
});

test('a descriptor is found by its own key only', () => {
  // Key and id may differ: `serverURL` leads to the id `sipServerURL`.
  expect(getMessageDescriptor('serverURL')).toEqual({ id: 'sipServerURL' });
  // Every plain object inherits `constructor`, so a bare index would return a function here.
  expect(getMessageDescriptor('constructor')).toBeUndefined();
  expect(getMessageDescriptor('commandSearchTitle')).toBeUndefined();
  expect(getMessageDescriptor('failedToCreateFile')).toBeUndefined();
  // The same key is found once the application table replaces the default `messagesDescriptors`.
  expect(getMessageDescriptor('failedToCreateFile', applicationMessagesDescriptors)).toBeDefined();
});

test('the application channel has its own words, and no text that only screens show', () => {
  expect(catalogs.en.authorizeInfo).not.toBe(locale.en.authorizeInfo);
  expect(catalogs.en.featureTourUnavailable).toBe(locale.en.featureTourUnavailable);
  expect(catalogs.en).not.toHaveProperty('featureTourHelp');
  expect(catalogs.en).not.toHaveProperty('featureTourQuickActionsTitle');
  expect(catalogs.en).not.toHaveProperty('commandSearchTitle');
});

test.each([
  ['package', messagesDescriptors, locale],
  ['application channel', applicationMessagesDescriptors, catalogs],
])('every descriptor of the %s has an English text, but for three that nobody shows', (_, descriptors, texts) => {
  // Looks up the id, not the key, since texts are stored by id.
  const silent = Object.values(descriptors).filter(({ id }) => !(id in texts.en));
  // The list is exact: a fourth id without a text fails, and so does a text for one of these
  // three.
  expect(silent.map(({ id }) => id).toSorted()).toEqual(['imageSettings', 'maybeOpenDesktopClient', 'or']);
});

test.each(LOCALES)('screens in %s find a text for every id, but for two that nobody shows', (language) => {
  // A page lays the package's texts over those of the application channel.
  const shown = { ...catalogs[language], ...locale[language] };
  const unused = ['activeStream', 'conferenceErrorServerNotRespondingOrUnavailable'];
  // Ids come from English, so an id that only another language has goes unnoticed.
  expect(Object.keys(locale.en).filter((id) => !(id in shown) && !unused.includes(id))).toEqual([]);
});

test('a table that somebody freezes keeps its texts', () => {
  // The first read follows the freeze, so a table that wrote to itself on reading would throw.
  const table = Object.freeze(mergeTexts(termsTranslations, translationsActions));
  expect(table.de.save).toBe(translationsActions.de.save);
});

test('all tables have the same languages in the same order', () => {
  // `toEqual` compares arrays by position, so a language in another place fails like one that is
  // absent.
  for (const table of [locale, catalogs, uiCatalogs]) expect(Object.keys(table)).toEqual(LOCALES);
});
