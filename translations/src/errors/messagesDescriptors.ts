/*
 * Derives the descriptor table of the error texts from the English catalogue, which is therefore
 * imported as a value.
 */
import { descriptorsOf } from '../catalogue';
import { en } from './en';

/**
 * A key added to or removed from `en` changes this table too.
 */
export const errorsMessagesDescriptors = descriptorsOf(en);
