/*
 * Gives the release notes a slot that draws nothing.
 */
import { emptySlot } from './standIns';

export const createReleaseNotes = emptySlot;
