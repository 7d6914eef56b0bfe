/*
 * Leaves the place for requesting a word empty.
 */
import { emptyRoomSlot } from './standIns';

export const createRequestWord = emptyRoomSlot;
