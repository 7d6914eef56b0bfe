/*
 * Derives the settings descriptors from the English texts, with no second list.
 */
import { descriptorsOf } from '../catalogue';
import { en } from './en';

export const settingsMessagesDescriptors = descriptorsOf(en);
