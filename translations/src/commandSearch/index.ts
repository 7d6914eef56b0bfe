/*
 * Gathers the command search texts of the seven languages into one table by locale, and passes on
 * their descriptors.
 */
import type { TextTable } from '../catalogue';
import { de } from './de';
import { en } from './en';
import { es } from './es';
import { fr } from './fr';
import { ru } from './ru';
import { viVN } from './vi-VN';
import { zh } from './zh';

export { commandSearchMessagesDescriptors } from './messagesDescriptors';

/**
 * `TextTable` demands an entry for each of `LOCALES`, so a language added there fails to compile
 * here until it has one.
 */
export const commandSearchMessages: TextTable = { en, 'vi-VN': viVN, ru, de, fr, es, zh };
