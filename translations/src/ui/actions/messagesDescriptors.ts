/*
 * Builds the descriptors of the action texts from the English table.
 */
import { descriptorsOf } from '../../catalogue';
import { en } from './en';

export const uiActionsMessagesDescriptors = descriptorsOf(en);
