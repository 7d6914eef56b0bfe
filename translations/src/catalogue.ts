import type { MessageDescriptor } from './messageDescriptor';

/** In the order in which a wanted language is matched against them. */
export const LOCALES = ['en', 'vi-VN', 'ru', 'de', 'fr', 'es', 'zh'] as const;

export type Locale = (typeof LOCALES)[number];

/** The texts of one language: one for each id of the English texts, but for those named in `Without`. */
export type Texts<English, Without extends keyof English = never> = Record<Exclude<keyof English, Without>, string>;

/** Texts by id for each language. */
export type TextTable = Readonly<Record<Locale, Readonly<Record<string, string>>>>;

export type DescriptorTable = Readonly<Record<string, MessageDescriptor>>;

/** Descriptors for a catalogue whose keys are the ids of its texts. */
export function descriptorsOf<Id extends string>(texts: Record<Id, string>) {
  return Object.fromEntries(Object.keys(texts).map((id) => [id, { id }])) as Record<Id, MessageDescriptor>;
}

/** Each language's texts are put together when they are first asked for: most users need one language of the seven. */
export function forEachLocale(textsOf: (locale: Locale) => Record<string, string>): TextTable {
  const table = {};
  for (const locale of LOCALES) {
    let texts: Record<string, string> | undefined;
    Object.defineProperty(table, locale, { enumerable: true, get: () => (texts ??= textsOf(locale)) });
  }
  return table as TextTable;
}

/** Lays tables over each other: where two know an id, the later one's text holds. */
export function mergeTexts(...tables: TextTable[]): TextTable {
  return forEachLocale(
    (locale) => Object.assign({}, ...tables.map((table) => table[locale])) as Record<string, string>,
  );
}
