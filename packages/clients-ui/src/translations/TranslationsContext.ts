import { createFormatterCache, type FormatMessage, uiCatalogs } from '@pelora/translations';
import { createContext, useCallback, useContext, useMemo, useSyncExternalStore } from 'react';

/** The texts of the page and the language they are in. */
export type Translations = {
  getLocale(): string;
  formatMessage: FormatMessage;
  /** Calls `listener` after each change of language. Returns what ends that. */
  subscribe(listener: () => void): () => void;
};

function createFixedTranslations(locale: keyof typeof uiCatalogs): Translations {
  return {
    getLocale: () => locale,
    formatMessage: createFormatterCache()(locale, uiCatalogs[locale]),
    subscribe: () => () => {},
  };
}

/** A component outside the page's provider speaks Russian, always. */
export const TranslationsContext = createContext(createFixedTranslations('ru'));

/** The language of the page. The component is drawn again when it changes. */
export function useLocale(): string {
  const translations = useContext(TranslationsContext);
  const subscribe = useCallback((listener: () => void) => translations.subscribe(listener), [translations]);
  return useSyncExternalStore(subscribe, () => translations.getLocale());
}

/** Formats texts in the language of the page. With another language it is another function, for memoised components. */
export function useFormatMessage(): FormatMessage {
  const translations = useContext(TranslationsContext);
  const locale = useLocale();
  return useMemo(
    () => (descriptor, values) => translations.formatMessage(descriptor, values),
    // oxlint-disable-next-line react/memo-dependencies, react-hooks/exhaustive-deps -- another language, another function
    [translations, locale],
  );
}
