/*
 * Builds participant records for tests: a full default that a test changes only in the fields it
 * is about.
 */
import { ERegisteredStatuses, type ParticipantRecord } from '@pelora/vcs-api';

/** For tests: somebody with an account who takes part with a desktop client. */
export const person = (number: string, changes: Partial<ParticipantRecord> = {}): ParticipantRecord => ({
  number,
  displayName: `Person ${number}`,
  watermark: `Person ${number}`,
  type: 'WS',
  clientType: 'desktop',
  registered: ERegisteredStatuses.REGISTERED,
  volume: 0,
  showOnMosaicStatus: 'shown',
  isOnline: true,
  isRegistered: true,
  isAllowCall: false,
  isAnonymous: false,
  isDisconnected: false,
  isLead: false,
  isLecturer: false,
  isModerator: false,
  isRequestedWord: false,
  isShared: false,
  isSpectator: false,
  isWatchingStream: false,
  isMutedMicFromClient: false,
  isMutedMicFromServer: false,
  isMutedCameraFromClient: false,
  isMutedCameraFromServer: false,
  ...changes,
});

/**
 * To be passed as the changes of `person`, as in `person('ben', GONE)`. They are spread last, so
 * they win over the defaults.
 */
export const GONE = { isOnline: false, isDisconnected: true, isAllowCall: true };
/**
 * Used like `GONE`: an anonymous participant without an account.
 */
export const GUEST = { isAnonymous: true, isRegistered: false };

/**
 * Wraps records as a received list with nobody in purgatory.
 */
export const listOf = (...participants: ParticipantRecord[]) => ({ participants, purgatoryParticipants: [] });
