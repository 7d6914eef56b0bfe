/*
 * Reports and shows nothing: an empty step and an empty slot.
 */
import { emptySlot, emptyStep } from './standIns';

export const reportOfflineAtShutdown = emptyStep;
export const createUserStatusSender = emptySlot;
