/*
 * Leaves both whiteboard places of a room empty.
 */
import { emptyRoomSlot } from './standIns';

export const createWhiteboardAction = emptyRoomSlot;
export const createWhiteboardPanel = emptyRoomSlot;
