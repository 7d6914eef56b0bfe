import { isPlainObject } from '../../preferences/fields';
import { matchLocale } from '../../preferences/locale';

/** The texts of one channel, by locale and id. */
export type IntlCatalogs = Readonly<Record<string, Readonly<Record<string, string>>>>;

export type IntlOptions = {
  /** The texts of the application. Their locales are those that can be chosen. */
  catalogs: IntlCatalogs;
  /** The texts of the interface; the same ones when left out. */
  uiCatalogs?: IntlCatalogs;
  defaultLocale: string;
  initialLocale?: string;
};

/** Checks the texts, and returns what finds those of a language. */
export function createLanguageFinder({ defaultLocale, initialLocale, ...options }: IntlOptions) {
  const catalogs = validateCatalogs(options.catalogs);
  const uiCatalogs = options.uiCatalogs ? validateCatalogs(options.uiCatalogs) : catalogs;
  const locales = Object.keys(catalogs);
  if (!locales.includes(defaultLocale) || !locales.every((locale) => locale in uiCatalogs)) {
    throw new Error('Intl catalogs must cover the default and both formatting channels');
  }
  if (initialLocale !== undefined && typeof initialLocale !== 'string') {
    throw new Error('Intl initial locale must be a string');
  }

  /** All that is shown in the supported locale which serves `wanted`, or else in the default one. */
  return (wanted: string | undefined) => {
    const locale = matchLocale(wanted, locales) ?? defaultLocale;
    return { locale, messages: catalogs[locale] ?? {}, uiMessages: uiCatalogs[locale] ?? {} };
  };
}

/**
 * Copies them, so that nobody can change a text behind the formatters' back. Texts that a catalogue puts together only
 * when they are asked for are checked and copied then.
 */
function validateCatalogs(catalogs: unknown): IntlCatalogs {
  if (!isPlainObject(catalogs)) throw new Error('Intl catalogs must be an object');
  const languages = Object.entries(Object.getOwnPropertyDescriptors(catalogs)).map(([locale, { get }]) => {
    if (locale !== locale.trim() || Intl.getCanonicalLocales(locale).length !== 1) {
      throw new Error('Invalid Intl catalog locale');
    }
    let messages = get ? undefined : validateMessages(catalogs[locale]);
    return [locale, { enumerable: true, get: () => (messages ??= validateMessages(catalogs[locale])) }] as const;
  });
  return Object.freeze(Object.defineProperties({}, Object.fromEntries(languages)));
}

function validateMessages(messages: unknown): IntlCatalogs[string] {
  if (!isPlainObject(messages)) throw new Error('Intl messages must be an object');
  if (!Object.values(messages).every((message) => typeof message === 'string')) {
    throw new Error('Intl messages must contain strings');
  }
  return Object.freeze({ ...messages }) as IntlCatalogs[string];
}
