import type { ParticipantRecord, PurgatoryParticipant } from '@pelora/vcs-api';
import type { ComponentType } from 'react';

export type { ClientType, PurgatoryParticipant } from '@pelora/vcs-api';

/** "WS" is a client application, "Player" a video player, "Surfo" a remote browser. */
export type ParticipantType = 'H323' | 'Loop' | 'none' | 'Player' | 'SIP' | 'Stream' | 'WS' | 'Surfo' | 'unknown';
export type ShowOnMosaicStatus = ParticipantRecord['showOnMosaicStatus'];
export type ParticipantsStoreStatus = 'NOT_AVAILABLE' | 'AVAILABLE' | 'ACTIVE' | 'FAILED';

/** One person of a list. It never changes: the list puts a new one in its place. */
export type ParticipantFields = Readonly<
  Omit<ParticipantRecord, 'type' | 'registered' | 'serverTimestampInMilliseconds'> & {
    type: ParticipantType;
    /** On the server's clock; 0 when the server gave no time. */
    requestWordTimestampInMilliseconds: number;
    isActiveMic: boolean;
  }
>;

/** A whole list, as the polling hands it over. */
export type ParticipantsSnapshot = {
  participants: readonly ParticipantRecord[];
  purgatoryParticipants: readonly PurgatoryParticipant[];
  totalOnline?: number;
  maxParticipants?: number;
};

/** Both or neither. */
export type ParticipantsCountInfo = { total: number | undefined; max: number | undefined };

/** Who is in one conference, as far as the user may know. Numbers are compared without regard to case. */
export interface ParticipantsStore {
  readonly isNotAvailable: boolean;
  readonly isAvailable: boolean;
  /** A first list has arrived. */
  readonly isActive: boolean;
  readonly isFailed: boolean;
  /** Polling has begun and has not failed. */
  readonly isReadyToInteract: boolean;
  readonly isEmpty: boolean;
  readonly isSoleParticipant: boolean;
  readonly allCount: number;
  readonly countOnline: number;
  readonly countOnlineModerators: number;
  /** How many ask for the word. */
  readonly requestedWordGroupCount: number;
  readonly participantsCountInfo: ParticipantsCountInfo;
  /** In the server's order. */
  readonly allParticipants: readonly ParticipantFields[];
  /** By presence; so are the next two. */
  readonly participants: readonly ParticipantFields[];
  readonly moderators: readonly ParticipantFields[];
  readonly online: readonly ParticipantFields[];
  readonly purgatoryParticipants: readonly PurgatoryParticipant[];
  getAllParticipants: () => readonly ParticipantFields[];
  getPurgatoryParticipants: () => readonly PurgatoryParticipant[];
  getParticipantByNumber: (number: string) => ParticipantFields | undefined;
  hasOnline: (number: string | undefined) => boolean;
  hasModerator: (number: string | undefined) => boolean;
  getCountOnlineModeratorsWithoutUser: (userNumber: string | undefined) => number;
  getCountOnlineParticipantsWithoutUser: (userNumber: string | undefined) => number;
  hasUserAsOnlyOnlineModerator: (userNumber: string | undefined) => boolean;
  /** The user is a moderator, and all alone in the list. */
  hasOnlyCurrentModerator: (userNumber: string | undefined) => boolean;
}

/**
 * An entry that another feature has in the menu of a participants panel. `Item` exists only while the menu is open, so
 * a dialog that it opens is drawn by `Dialog`, which stands beside the menu.
 */
export type ParticipantsMenuEntry = { Item: ComponentType<ParticipantsMenuItemProps>; Dialog?: ComponentType };
export type ParticipantsMenuItemProps = { closeMenu: () => void };

/** What the root puts into a participants panel. Each entry decides itself whether it shows. */
export type ParticipantsPanelSlots = {
  inviteByEmail: ParticipantsMenuEntry;
  fastCall: ParticipantsMenuEntry;
  addSurfoParticipant: ParticipantsMenuEntry;
  /** Whether the row of a remote browser has the button that opens it. */
  hasAvailableOpenRemoteBrowser: () => boolean;
};
