/*
 * Supplies the four participants stores as one constant without participants, and fills the
 * related steps, panels and modals with empty ones. The steps that follow participants add no
 * parts and watch nothing.
 */
import { messagesDescriptors } from '@pelora/translations';

import type { ParticipantsStore } from '../../participants';
import type { Needs } from '../parts';
import { emptyPanel, emptySlot, emptyStep } from './standIns';

/**
 * The union drives both the declaration in `Parts` and the return type below, so a new id does not
 * compile until a store is supplied for it.
 */
type StoreId =
  | 'ConferenceParticipantsStore'
  | 'participantsStore'
  | 'SessionConferenceParticipantsStore'
  | 'streamParticipantsStore';

declare module '../parts' {
  interface Parts extends Record<StoreId, ParticipantsStore> {}
}

/**
 * Unavailable and empty, yet not failed. `isSoleParticipant` is false because nobody is not the
 * same as one person.
 */
const nobody: ParticipantsStore = {
  isNotAvailable: true,
  isAvailable: false,
  isActive: false,
  isFailed: false,
  isReadyToInteract: false,
  isEmpty: true,
  isSoleParticipant: false,
  requestedWordGroupCount: 0,
  // With nobody there, all three moderator questions are answered with no, including whether the
  // user is the only one.
  hasModerator: () => false,
  hasUserAsOnlyOnlineModerator: () => false,
  hasOnlyCurrentModerator: () => false,
};

/**
 * One object stands under all four names, so it must not be changed through any of them.
 */
export function createParticipantsStores(): Needs<StoreId> {
  return {
    ConferenceParticipantsStore: nobody,
    participantsStore: nobody,
    SessionConferenceParticipantsStore: nobody,
    streamParticipantsStore: nobody,
  };
}

export const createParticipantsActionSets = emptyStep;
export const followUserCallParticipants = emptyStep;
export const followUserConferenceParticipants = emptyStep;
export const followSessionConferenceParticipants = emptyStep;
export const followStreamParticipants = emptyStep;
export const createCaptionModals = emptySlot;
export const createUserParticipantsPanel = emptyPanel(messagesDescriptors.participants);
export const createUserConferenceParticipantsPanel = emptyPanel(messagesDescriptors.participants);
export const createSessionConferenceParticipantsPanel = emptyPanel(messagesDescriptors.participants);
export const createStreamParticipantsPanel = emptyPanel(messagesDescriptors.participants);
export const createModerationModals = emptySlot;
