/*
 * Derives the descriptor table of the feature tour from its English texts.
 */
import { descriptorsOf } from '../catalogue';
import { en } from './en';

/**
 * The application channel takes its `featureTourUnavailable` descriptor from this table.
 */
export const featureTourMessagesDescriptors = descriptorsOf(en);
