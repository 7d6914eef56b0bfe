/*
 * Checks the texts of each language against the English ones. For each pair of language and table,
 * one test walks the English ids and asks findFault for a phrase that says what is wrong, or
 * undefined. findFault parses both texts as ICU messages and compares them with the help of
 * valuesOf and missingBranches. Two more checks per language cover labels quoted inside hints and
 * the lists of search words.
 */
import {
  isArgumentElement,
  isPluralElement,
  isSelectElement,
  type MessageFormatElement,
  parse,
} from '@formatjs/icu-messageformat-parser';
import { describe, expect, test } from 'vitest';

import * as translations from './index';
import { catalogs, type Locale, locale as texts, LOCALES, type TextTable, uiCatalogs } from './index';

/**
 * The name only labels the test, so that a failure tells which table to open. A table that is not
 * listed here is not checked by the test below.
 */
const tables: [name: string, table: TextTable][] = [
  ['settings', translations.settingsTranslations],
  ['actions', translations.translationsActions],
  ['statistics', translations.translationsStatistics],
  ['terms', translations.termsTranslations],
  ['navigation', translations.navigationTranslations],
  ['errors', translations.translationsErrors],
  ['dateTime', translations.translationsDateTime],
  ['featureTour', translations.featureTourTranslations],
  ['commandSearch', translations.commandSearchMessages],
  ['kit', catalogs],
  ['ui', uiCatalogs],
];

/** Ids that a language leaves out on purpose. */
const gaps: Partial<Record<Locale, string[]>> = {
  de: ['activeStream'],
  fr: ['activeStream'],
  es: ['activeStream', 'conferenceErrorServerNotRespondingOrUnavailable'],
  zh: ['callWindowSettings', 'theConferenceWasSuccessfullyExtended'],
};

/** Texts that name fewer values than English does, on purpose. */
const exceptions: Partial<Record<Locale, string[]>> = {
  fr: ['connectServerFailed', 'connectServerFailedByLink'],
  es: ['connectServerFailed', 'connectServerFailedByLink'],
};

/** The values that a text takes, with the keys of each select: "count", "type main other user". */
function valuesOf(elements: MessageFormatElement[]): string[] {
  // Plural keys are left out of the result, since languages rightly differ in them, while select
  // keys are fixed names that a translation must keep. "{type, select, main {A} other {{count}}}"
  // gives "type main other" and "count".
  const found = elements.flatMap((element) => {
    if (isArgumentElement(element)) return [element.value];
    if (!isSelectElement(element) && !isPluralElement(element)) return [];
    const keys = isSelectElement(element) ? Object.keys(element.options).toSorted() : [];
    const branches = Object.values(element.options).flatMap((option) => valuesOf(option.value));
    return [[element.value, ...keys].join(' '), ...branches];
  });
  // A value named in several branches counts once, and sorting lets a translation name its values
  // in another order than English.
  return [...new Set(found)].toSorted();
}

/** Plural categories that whole numbers take in this language and the text has no branch for. */
function missingBranches(elements: MessageFormatElement[], locale: Locale): string[] {
  const rules = new Intl.PluralRules(locale);
  // Counts from 0 to 100 meet the categories of everyday whole numbers: one and other in English,
  // but one, few and many in Russian, where other is for fractions and so is not demanded.
  const categories = new Set(Array.from({ length: 101 }, (_, count) => rules.select(count)));
  // Only the category's own name counts: a branch for exactly =1 does not stand in for one.
  return elements
    .filter(isPluralElement)
    .flatMap(({ options }) => [...categories].filter((category) => !Object.hasOwn(options, category)));
}

function findFault(text: string | undefined, english: string, locale: Locale, isDuration: boolean) {
  // The order matters: an absent text must be caught before it reaches the parser.
  if (text === undefined) return 'missing';
  // One word may be the same in both languages.
  if (locale !== 'en' && text === english && /[a-z]{2} [a-z]{2}/i.test(text)) return 'still English';
  // A text that does not parse becomes a fault of its own id, so the other ids of the table are
  // still reported. With ignoreTag, angle brackets are read as plain text.
  try {
    const elements = parse(text, { ignoreTag: true });
    const [values, wanted] = [valuesOf(elements), valuesOf(parse(english, { ignoreTag: true }))].map((names) =>
      names.join(', '),
    );
    if (values !== wanted) return `takes (${values}), English takes (${wanted})`;
    // Ids that start with "duration-" are excused from the plural check alone; their values are
    // still compared.
    const branches = isDuration ? [] : missingBranches(elements, locale);
    return branches.length > 0 ? `has no plural branch for ${branches.join(', ')}` : undefined;
  } catch (error) {
    return String(error);
  }
}

describe.each(LOCALES)('%s', (locale) => {
  test.each(tables)('%s has a sound text for every English one', (name, table) => {
    // An excused id is skipped altogether, so its text is not even parsed.
    const excused = new Set([...(gaps[locale] ?? []), ...(exceptions[locale] ?? [])]);
    const faults = Object.entries(table.en)
      .filter(([id]) => !excused.has(id))
      .map(([id, english]) => [id, findFault(table[locale][id], english, locale, id.startsWith('duration-'))])
      .filter(([, fault]) => fault !== undefined);
    // Comparing with an empty object makes a failure print each faulty id beside its fault, not
    // just the first.
    expect(Object.fromEntries(faults)).toEqual({});
  });

  // Each hint names another label of the same language word for word, so rewording the label means
  // rewording the hint too.
  test.each([
    ['autoPictureInPictureAlwaysHint', 'always'],
    ['autoPictureInPictureNeverHint', 'never'],
    ['autoPictureInPicturePresentingHint', 'whenPresenting'],
    ['promptSubtitle', 'openInBrowser'],
  ])('%s quotes the label "%s" as it is', (id, label) => {
    expect(texts[locale][id]).toContain(texts[locale][label]);
  });

  test('search words are lower case and stand close to their bars', () => {
    const lists = Object.entries(translations.commandSearchMessages[locale]).filter(([id]) => id.endsWith('Aliases'));
    // One string holds the words, parted by bars: "mic | sound" fails for the spaces around its
    // bar, "mic||sound" for the empty word between, and "Mic" for its capital.
    const words = lists.flatMap(([, list]) => list.split('|'));
    expect(words.filter((word) => !word || word !== word.trim().toLocaleLowerCase(locale))).toEqual([]);
  });
});
