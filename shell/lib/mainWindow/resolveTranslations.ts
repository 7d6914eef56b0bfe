/*
 * Holds the chosen language and formats messages in it. Until a language is set, the system's is
 * read anew at every call. Setting one passes it to the application as a switch, stores it and
 * then tells the listeners.
 */
import type { Application } from '@pelora/desktop';
import { formatMessage, locale as catalogues, type MessageDescriptor, type MessageValues } from '@pelora/translations';

const DEFAULT_LOCALE = 'en';

export interface Translations {
  setLocale(locale: string): void;
  /** The language that was set last, else the system's. */
  getLocale(): string;
  formatMessage(descriptor: MessageDescriptor, values?: MessageValues): string;
  onChangeLocale(listener: (locale: string) => void): () => void;
}

/** The language of menus, dialogs and notifications. */
export function resolveTranslations(application: Pick<Application, 'systemLocale' | 'appendSwitch'>): Translations {
  // Wrapping the function in an object keeps two subscriptions of the same function apart, so
  // ending one leaves the other.
  const listeners = new Set<{ run(locale: string): void }>();
  let current: string | undefined;
  const getLocale = () => current ?? application.systemLocale;
  return {
    getLocale,
    setLocale(locale) {
      application.appendSwitch('lang', locale);
      // Stored before the listeners run, so that a listener which formats messages already gets
      // the new language.
      current = locale;
      for (const { run } of listeners) run(locale);
    },
    formatMessage(descriptor, values) {
      const key = findCatalogue(getLocale());
      const config = { locale: key, defaultLocale: DEFAULT_LOCALE, messages: catalogues[key] };
      return formatMessage(config, descriptor, values);
    },
    onChangeLocale(run) {
      const listener = { run };
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

function findCatalogue(locale: string): keyof typeof catalogues {
  const isKnown = (key: string): key is keyof typeof catalogues => Object.hasOwn(catalogues, key);
  // The full name is tried first, then its first two letters: "de-AT" falls back to "de", and to
  // "en" if neither has a catalogue.
  return [locale, locale.slice(0, 2)].find(isKnown) ?? DEFAULT_LOCALE;
}
