/*
 * Gives the copy-link button a slot that draws nothing.
 */
import { emptySlot } from './standIns';

export const createCopyLinkButton = emptySlot;
