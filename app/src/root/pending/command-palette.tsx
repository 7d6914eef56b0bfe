/*
 * Gives command search a slot that draws nothing.
 */
import { emptySlot } from './standIns';

export const createCommandSearch = emptySlot;
