/*
 * Joins the current language with two message formatters, one for the application's texts and one
 * for the interface's. Both read the same CurrentLanguage at each call, so one change of locale
 * switches them together. Changes come in through the setLocale action, and `subscribe` tells
 * listeners of them. After destroy, texts can still be formatted, but reports stop and a new
 * locale or subscription is refused.
 */
import { SyncExecutableAction } from '@pelora/framework';
import { createFormatterCache, type FormatMessage, type IntlReporters } from '@pelora/translations';

import { CurrentLanguage } from './CurrentLanguage';
import type { IntlOptions } from './createLanguageFinder';

type IntlStoreOptions = IntlOptions & {
  /** Hears of texts that are missing or can't be formatted. Without it they are written to the console. */
  coreApi?: IntlReporters;
};

class SetLocaleAction extends SyncExecutableAction<{ services: { language: CurrentLanguage } }, string | undefined> {
  protected run(locale: string | undefined): void {
    this.services.language.set(locale);
  }
}

/** The language of the page: `state` has the texts of the application, `translations` those of the interface. */
export function createIntlStore({ coreApi = {}, ...options }: IntlStoreOptions) {
  const language = new CurrentLanguage(options);
  // Stays undefined without a reporter, so that the formatter still sees that none was given.
  // Otherwise life is checked at each report, not when the wrapper is made.
  const whileAlive = (report?: (text: string) => void) =>
    report &&
    ((text: string) => {
      if (language.isAlive) report(text);
    });
  const reporters = { onError: whileAlive(coreApi.onError), onWarn: whileAlive(coreApi.onWarn) };
  const formatterOf = createFormatterCache(reporters);
  // A cache of its own, because the same locale and id can have different texts in the two
  // channels, such as 'Hello {name}' and 'Close' for one id.
  const uiFormatterOf = createFormatterCache(reporters);
  const getLocale = () => language.get().locale;
  const { subscribe } = language;

  const formatMessage: FormatMessage = (...parameters) => {
    // Takes locale and texts from one read, so they belong together.
    const { locale, messages } = language.get();
    return formatterOf(locale, messages)(...parameters);
  };
  const formatUiMessage: FormatMessage = (...parameters) => {
    const { locale, uiMessages } = language.get();
    return uiFormatterOf(locale, uiMessages)(...parameters);
  };

  return {
    state: Object.freeze({
      // A getter, so each read goes to the observable and a reaction that uses it runs again after
      // a change.
      get locale() {
        return getLocale();
      },
      get messages() {
        return language.get().messages;
      },
      getLocale,
      formatMessage,
      subscribe,
    }),
    translations: Object.freeze({ getLocale, formatMessage: formatUiMessage, subscribe }),
    executableActions: { setLocale: new SetLocaleAction({ services: { language } }) },
    destroy: () => language.destroy(),
  };
}
