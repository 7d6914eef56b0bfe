/*
 * Derives the command search descriptors from the keys of the English texts.
 */
import { descriptorsOf } from '../catalogue';
import { en } from './en';

/**
 * Each key becomes its own id: `commandSearchHelp` gives `{ id: 'commandSearchHelp' }`. Renaming a
 * key therefore renames the id.
 */
export const commandSearchMessagesDescriptors = descriptorsOf(en);
