import type { Validation } from '../contracts/storage';
import {
  decodeDto,
  invalidResult,
  isPlainObject,
  objectField,
  optionalField,
  STRING_ARRAY_FIELD,
  STRING_FIELD,
} from './fields';

/** What the choice of the language depends on, beside the one that is stored. */
export interface LocaleContext {
  localeDesired?: string;
  /** In the user's own order. */
  browserLocales?: readonly string[];
  supportedLocales: readonly string[];
  /** One of the supported ones. */
  defaultLocale: string;
}

const LOCALE_CONTEXT_FIELDS = {
  localeDesired: optionalField(STRING_FIELD),
  browserLocales: optionalField(STRING_ARRAY_FIELD),
  supportedLocales: STRING_ARRAY_FIELD,
  defaultLocale: STRING_FIELD,
};

/**
 * The supported locale that serves `locale`, written as in `supported`: the same one, or else one of the same language.
 */
export function matchLocale(locale: string | undefined, supported: readonly string[]): string | undefined {
  const wanted = locale?.trim().toLowerCase();
  if (!wanted) return undefined;
  return (
    supported.find((candidate) => candidate.toLowerCase() === wanted) ??
    supported.find((candidate) => toLanguage(candidate.toLowerCase()) === toLanguage(wanted))
  );
}

const toLanguage = (locale: string) => locale.split('-', 1)[0];

/** `stored` counts where nothing is desired. Without a context there is nothing to choose from. */
export function resolveLocale(
  context: LocaleContext | undefined,
  stored: string | undefined,
): Validation<string | undefined> {
  if (context === undefined) return { status: 'valid', value: undefined };
  if (!isPlainObject(context)) return invalidResult('locale', 'Expected locale context');
  if (!Object.keys(context).every((name) => name in LOCALE_CONTEXT_FIELDS))
    return invalidResult('locale', 'Unknown locale context field');

  const decoded = decodeDto(context, objectField(LOCALE_CONTEXT_FIELDS));
  if (decoded.status === 'invalid' || !hasValidLocales(decoded.value))
    return invalidResult('locale', 'Invalid locale context');
  const { localeDesired, browserLocales = [], supportedLocales, defaultLocale } = decoded.value;
  const matches = [localeDesired, stored, ...browserLocales].map((locale) => matchLocale(locale, supportedLocales));
  return { status: 'valid', value: matches.find((locale) => locale !== undefined) ?? defaultLocale };
}

const hasValidLocales = ({ supportedLocales, defaultLocale }: LocaleContext) =>
  supportedLocales.every((locale) => locale.trim()) && supportedLocales.includes(defaultLocale);
