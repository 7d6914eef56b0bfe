/*
 * Builds the table of duration texts by locale, with each short key turned into the prefixed id
 * that the descriptors also use.
 */
import { forEachLocale } from '../catalogue';
import { de } from './de';
import { en } from './en';
import { es } from './es';
import { fr } from './fr';
import { toId } from './messagesDescriptors';
import { ru } from './ru';
import { viVN } from './vi-VN';
import { zh } from './zh';

export { dateTimeMessagesDescriptors } from './messagesDescriptors';

/**
 * Indexed by locale below, so its keys must be the names in `LOCALES`, "vi-VN" included.
 */
const texts = { en, 'vi-VN': viVN, ru, de, fr, es, zh };

/**
 * `toId` turns `duration` into "duration-formatter.duration", the id its descriptor carries;
 * without it the two wouldn't meet. A language is converted when first read, then kept.
 */
export const translationsDateTime = forEachLocale((locale) =>
  Object.fromEntries(Object.entries(texts[locale]).map(([key, text]) => [toId(key), text])),
);
