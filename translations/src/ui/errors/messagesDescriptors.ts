/*
 * Builds the descriptors of the error texts from the English table.
 */
import { descriptorsOf } from '../../catalogue';
import { en } from './en';

export const uiErrorsMessagesDescriptors = descriptorsOf(en);
