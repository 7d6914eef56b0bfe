export { TranslationsContext, type Translations, useFormatMessage, useLocale } from './TranslationsContext';
