/*
 * Chooses a catalogue once per translator; the function returned looks up a key and fills its
 * placeholders, leaving those without a value as they stand.
 */
import { de } from './de';
import { en, type Texts } from './en';
import { es } from './es';
import { fr } from './fr';
import { ru } from './ru';
import { vi } from './vi';
import { zh } from './zh';

export type TextKey = keyof Texts;
export type Translate = (key: TextKey, values?: Record<string, string | number>) => string;

export const DEFAULT_LANG_CODE = 'en';

const CATALOGUES = new Map(Object.entries({ de, en, es, fr, ru, vi, zh }));

/** Goes by the language alone: "de-AT" reads the texts of "de-DE". */
export function createTranslator(langCode: string = DEFAULT_LANG_CODE): Translate {
  // 'de-DE' and 'DE_at' both become 'de'; a language without a catalogue gets English.
  const texts = CATALOGUES.get(langCode.toLowerCase().replace(/[-_].*/, '')) ?? en;
  return (key, values = {}) =>
    texts[key].replaceAll(/\{(\w+)\}/g, (place, name: string) => String(values[name] ?? place));
}
