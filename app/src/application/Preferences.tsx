/*
 * Draws a form with two lists, one for the language and one for the theme. Each shows the value in
 * the application's state, and a choice only sends a command: the list follows once the state has
 * changed and the observer renders again.
 */
import type { ApplicationFacade } from '@pelora/sdk';
import { type Locale, LOCALES, termsMessagesDescriptors, uiTermsMessagesDescriptors } from '@pelora/translations';
import { observer } from 'mobx-react-lite';

/**
 * From the mode, as the command takes it, to the key of its text in `uiTermsMessagesDescriptors`.
 * The modes are the option values too, so the cast in `onChange` holds only while the options come
 * from this object.
 */
const THEMES = { dark: 'themeDark', light: 'themeLight', system: 'themeSystem' } as const;

/** Each language in its own words, so that nobody has to know the present one. */
const LANGUAGES: Record<Locale, string> = {
  en: 'English',
  'vi-VN': 'Tiếng Việt',
  ru: 'Русский',
  de: 'Deutsch',
  fr: 'Français',
  es: 'Español',
  zh: '中文',
};

/** The language and the theme of the page. */
export const Preferences = observer(function Preferences({ application }: { application: ApplicationFacade }) {
  const { commands, state, translations } = application;
  // Both lists read these without a further check, so nothing is drawn until all three are there.
  if (!state.intl || !state.appSettings || !translations) return null;
  return (
    <form className="preferences" lang={state.intl.locale}>
      <label>
        {state.intl.formatMessage(termsMessagesDescriptors.language)}
        <select value={state.intl.locale} onChange={({ target }) => void commands.intl.setLocale(target.value)}>
          {LOCALES.map((locale) => (
            <option key={locale} value={locale} lang={locale}>
              {LANGUAGES[locale]}
            </option>
          ))}
        </select>
      </label>
      <label>
        {translations.formatMessage(uiTermsMessagesDescriptors.theme)}
        <select
          value={state.appSettings.themeMode}
          onChange={({ target }) => void commands.appSettings.setThemeMode(target.value as keyof typeof THEMES)}
        >
          {Object.entries(THEMES).map(([mode, text]) => (
            <option key={mode} value={mode}>
              {translations.formatMessage(uiTermsMessagesDescriptors[text])}
            </option>
          ))}
        </select>
      </label>
    </form>
  );
});
