/*
 * Builds the descriptors of this form's texts from the English table.
 */
import { descriptorsOf } from '../../catalogue';
import { en } from './en';

export const surfoParticipantMessagesDescriptors = descriptorsOf(en);
