/*
 * Gives the feature tour a slot that draws nothing.
 */
import { emptySlot } from './standIns';

export const createFeatureTour = emptySlot;
