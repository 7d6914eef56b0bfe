/*
 * Builds the descriptors of the moderation texts from the English table.
 */
import { descriptorsOf } from '../../catalogue';
import { en } from './en';

export const moderationMessagesDescriptors = descriptorsOf(en);
