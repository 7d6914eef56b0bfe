export { useLabels } from './labels';
export { TranslationsContext, type Translations, useFormatMessage, useLocale } from './TranslationsContext';
