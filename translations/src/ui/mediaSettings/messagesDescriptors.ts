/*
 * Builds the descriptors of the resolution names from the English table.
 */
import { descriptorsOf } from '../../catalogue';
import { en } from './en';

export const mediaSettingsMessagesDescriptors = descriptorsOf(en);
