/*
 * Supplies a sharing manager whose only shown duty, being destroyed, does nothing, along with an
 * empty shutdown step and empty slots for the sharing controls.
 */
import { noop } from '@pelora/utils';

import type { MediaSharingManager } from '../../sharing';
import type { Needs } from '../parts';
import { emptyRoomSlot, emptySlot, emptyStep } from './standIns';

declare module '../parts' {
  interface Parts {
    mediaSharingManager: MediaSharingManager;
  }
}

export const createSharingManager = (): Needs<'mediaSharingManager'> => ({ mediaSharingManager: { destroy: noop } });
export const endSharingAtShutdown = emptyStep;
export const createSharePanel = emptySlot;
export const createScreenShareAction = emptyRoomSlot;
export const createScreenSharePreview = emptySlot;
