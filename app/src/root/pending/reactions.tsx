/*
 * Gives the reactions overlay and sender slots that draw nothing.
 */
import { emptyRoomSlot, emptySlot } from './standIns';

export const createReactionsOverlay = emptySlot;
export const createReactionsSender = emptyRoomSlot;
