/*
 * Gathers the resolution names of the languages into one table.
 */
import type { TextTable } from '../../catalogue';
import { de } from './de';
import { en } from './en';
import { es } from './es';
import { fr } from './fr';
import { ru } from './ru';
import { viVN } from './vi-VN';
import { zh } from './zh';

export { mediaSettingsMessagesDescriptors } from './messagesDescriptors';

/**
 * The keys are locale codes, by which a text is looked up.
 */
export const mediaSettingsTranslations: TextTable = { en, 'vi-VN': viVN, ru, de, fr, es, zh };
