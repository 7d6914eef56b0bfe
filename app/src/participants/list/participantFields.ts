/*
 * Turns a server record into the plain fields that the program works with, and compares such sets
 * of fields. The conversion fills in what a record may lack and judges the microphone against the
 * current noise level. The comparisons tell whether a poll brought anything new for one person,
 * and leave it to the caller to pair the two sides by number.
 */
import type { ParticipantRecord } from '@pelora/vcs-api';

import type { ParticipantFields, ParticipantType } from '../contracts';

/**
 * The match is exact, and a type outside this list, such as 'Teleporter', becomes 'unknown'.
 */
const PARTICIPANT_TYPES: readonly ParticipantType[] = [
  'H323',
  'Loop',
  'none',
  'Player',
  'SIP',
  'Stream',
  'WS',
  'Surfo',
  'unknown',
];

/**
 * A microphone is active only strictly above the noise: at level 15, volume 15 is inactive and 16
 * is active. A missing raise time becomes 0.
 */
export function toParticipantFields(record: ParticipantRecord, whiteNoiseLevel: number): ParticipantFields {
  return {
    number: record.number,
    type: PARTICIPANT_TYPES.find((type) => type === record.type) ?? 'unknown',
    clientType: record.clientType,
    displayName: record.displayName,
    watermark: record.watermark,
    volume: record.volume,
    requestWordTimestampInMilliseconds: record.requestWordTimestampInMilliseconds ?? 0,
    isOnline: record.isOnline,
    // Some servers leave these two out.
    isModerator: record.isModerator ?? false,
    isAnonymous: record.isAnonymous ?? false,
    isShared: record.isShared,
    isDisconnected: record.isDisconnected,
    isAllowCall: record.isAllowCall,
    isRegistered: record.isRegistered,
    isLead: record.isLead,
    isLecturer: record.isLecturer,
    isRequestedWord: record.isRequestedWord,
    isWatchingStream: record.isWatchingStream,
    isSpectator: record.isSpectator,
    isMutedMicFromClient: record.isMutedMicFromClient,
    isMutedMicFromServer: record.isMutedMicFromServer,
    isMutedCameraFromClient: record.isMutedCameraFromClient,
    isMutedCameraFromServer: record.isMutedCameraFromServer,
    isActiveMic: record.volume > whiteNoiseLevel,
    showOnMosaicStatus: record.showOnMosaicStatus,
  };
}

/**
 * Leaving out `registered` lets converted fields be compared as well as records, since they don't
 * carry it.
 */
type Compared = Omit<ParticipantRecord, 'registered'>;

/** Written out, since it runs for everybody at every poll: a loop over names takes several times as long. */
export const hasSameState = (a: Compared, b: Compared): boolean =>
  a.volume === b.volume &&
  a.type === b.type &&
  a.clientType === b.clientType &&
  a.displayName === b.displayName &&
  a.watermark === b.watermark &&
  a.requestWordTimestampInMilliseconds === b.requestWordTimestampInMilliseconds &&
  a.isOnline === b.isOnline &&
  a.isModerator === b.isModerator &&
  a.isShared === b.isShared &&
  a.isDisconnected === b.isDisconnected &&
  a.isAllowCall === b.isAllowCall &&
  a.isRegistered === b.isRegistered &&
  a.isLead === b.isLead &&
  a.isLecturer === b.isLecturer &&
  a.isRequestedWord === b.isRequestedWord &&
  a.isWatchingStream === b.isWatchingStream &&
  a.isSpectator === b.isSpectator &&
  a.isMutedMicFromClient === b.isMutedMicFromClient &&
  a.isMutedMicFromServer === b.isMutedMicFromServer &&
  a.isMutedCameraFromClient === b.isMutedCameraFromClient &&
  a.isMutedCameraFromServer === b.isMutedCameraFromServer &&
  a.showOnMosaicStatus === b.showOnMosaicStatus;

/**
 * The microphone needs its own check because the noise level moves by itself: volume 12 is active
 * at level 10 and inactive at 11 to 15, though the record is the same.
 */
export const hasSameFields = (a: ParticipantFields, b: ParticipantFields): boolean =>
  hasSameState(a, b) && a.isAnonymous === b.isAnonymous && a.isActiveMic === b.isActiveMic;
