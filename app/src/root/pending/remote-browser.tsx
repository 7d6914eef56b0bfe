/*
 * Gives the remote browser modals a slot that draws nothing.
 */
import { emptySlot } from './standIns';

export const createRemoteBrowserModals = emptySlot;
