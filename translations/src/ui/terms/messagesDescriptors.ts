/*
 * Builds the descriptors of the ui terms from the English table.
 */
import { descriptorsOf } from '../../catalogue';
import { en } from './en';

export const uiTermsMessagesDescriptors = descriptorsOf(en);
