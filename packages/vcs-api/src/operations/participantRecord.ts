/*
 * Turns a participant as the server sends it into the flat record the page keeps. Optional fields
 * get defaults, separate switches become plain flags, names lose their direction marks and seconds
 * become milliseconds. The conversion keeps no state and leaves its input unchanged, so it can be
 * run again on each answer.
 */
import { removeDirectionMarks } from '@pelora/utils';

/**
 * `isRegistered` and `isWatchingStream` each stand for one of these values, so both are false for
 * `UNKNOWN` and `UNAUTHORIZED`.
 */
export enum ERegisteredStatuses {
  UNKNOWN = -1,
  UNAUTHORIZED = 0,
  REGISTERED = 1,
  WATCHING_STREAM = 2,
}

export enum EShowOnMosaicStatuses {
  DISABLED = -1,
  HIDDEN = 0,
  SHOWN = 1,
}

/**
 * The `ClientType` type is derived from this list, so a new kind of client has to be added only
 * here.
 */
const CLIENT_TYPES = ['desktop', 'web', 'mobile', 'unknown'] as const;
export type ClientType = (typeof CLIENT_TYPES)[number];

/** A participant as the server sends it. */
export type ServerParticipant = {
  number: string;
  registered: ERegisteredStatuses;
  isDisconnected: boolean;
  /** "SIP", "H323", "Stream", "Player" and others. */
  type: string;
  clientType?: string | null;
  requestWord: boolean;
  /** In seconds since the epoch. */
  requestWordTs?: number;
  allowCall: boolean;
  isOnline: boolean;
  displayName: string;
  watermark: string;
  isAnonymous: boolean;
  isLecturer: boolean;
  isModerator: boolean;
  isLead?: boolean;
  volume: number;
  showOnMosaic: EShowOnMosaicStatuses;
  /** `mic` and `camera` are the server's switches, the `remote…` ones the client's; true is on. */
  params: {
    txH239Resolution?: string;
    camera: boolean;
    mic: boolean;
    remoteMic?: boolean;
    remoteCam?: boolean;
    spectator?: boolean;
  };
};

/** A participant as the page keeps it. */
export type ParticipantRecord = Pick<
  ServerParticipant,
  | 'number'
  | 'watermark'
  | 'isOnline'
  | 'isAnonymous'
  | 'registered'
  | 'isDisconnected'
  | 'type'
  | 'isLecturer'
  | 'isModerator'
  | 'displayName'
> & {
  clientType: ClientType;
  isAllowCall: boolean;
  isMutedMicFromServer: boolean;
  /**
   * Independent of the server's switch: both flags can be true at once.
   */
  isMutedMicFromClient: boolean;
  isMutedCameraFromServer: boolean;
  isMutedCameraFromClient: boolean;
  /** 0 while the microphone is muted. */
  volume: number;
  isRequestedWord: boolean;
  isRegistered: boolean;
  isWatchingStream: boolean;
  isSpectator: boolean;
  /** Sends a presentation. */
  isShared: boolean;
  isLead: boolean;
  showOnMosaicStatus: 'hidden' | 'shown' | 'disabled';
  /**
   * Missing if the caller gave no `currentTimestamp`.
   */
  serverTimestampInMilliseconds?: number;
  requestWordTimestampInMilliseconds?: number;
};

/** `currentTimestamp` is the server's time when it answered, in seconds. */
export function toParticipantRecord(participant: ServerParticipant, currentTimestamp?: number): ParticipantRecord {
  const { number, isOnline, isAnonymous, registered, isDisconnected, type, isLecturer, isModerator } = participant;
  const { params, requestWordTs } = participant;
  // Read ahead of the record because it is used twice: as `watermark` and, for everybody who isn't
  // anonymous, as `displayName`.
  const watermark = readName(participant.watermark);
  // A missing client switch counts as off, so a participant whose client tells nothing is shown as
  // muted by the client.
  const { txH239Resolution, camera, mic, remoteMic = false, remoteCam = false, spectator = false } = params;
  // Sound needs both switches. With a volume of 5 and `remoteMic` false the record says 0, and a
  // negative volume is raised to 0 as well.
  const isMicOn = mic && remoteMic;
  return {
    number,
    watermark,
    isOnline,
    isAnonymous,
    registered,
    isDisconnected,
    type,
    isLecturer,
    isModerator,
    clientType: readClientType(participant.clientType),
    isAllowCall: participant.allowCall,
    isMutedMicFromServer: !mic,
    isMutedMicFromClient: !remoteMic,
    isMutedCameraFromServer: !camera,
    isMutedCameraFromClient: !remoteCam,
    volume: isMicOn ? Math.max(participant.volume, 0) : 0,
    isRequestedWord: participant.requestWord,
    isRegistered: registered === ERegisteredStatuses.REGISTERED,
    isWatchingStream: registered === ERegisteredStatuses.WATCHING_STREAM,
    isSpectator: spectator,
    // Servers that don't tell a resolution leave it out for those who share, too.
    isShared: isOnline && txH239Resolution !== '' && txH239Resolution !== '-',
    isLead: participant.isLead ?? false,
    showOnMosaicStatus: readShowOnMosaic(participant.showOnMosaic),
    displayName: isAnonymous ? readName(participant.displayName) : watermark,
    serverTimestampInMilliseconds: toMilliseconds(currentTimestamp),
    requestWordTimestampInMilliseconds: toMilliseconds(requestWordTs),
  };
}

/** Not every server gives everybody both names. */
export const readName = (name: string | undefined) => removeDirectionMarks(name ?? '');

/**
 * Spaces and capitals don't matter: " Desktop " gives "desktop". A missing or unlisted kind, such
 * as "toaster", gives "unknown".
 */
function readClientType(text: string | null | undefined): ClientType {
  const wanted = text?.trim().toLowerCase();
  return CLIENT_TYPES.find((type) => type === wanted) ?? 'unknown';
}

/**
 * Any value other than the two named here ends as "disabled", including one the enum doesn't have.
 */
function readShowOnMosaic(status: EShowOnMosaicStatuses): ParticipantRecord['showOnMosaicStatus'] {
  if (status === EShowOnMosaicStatuses.HIDDEN) return 'hidden';
  return status === EShowOnMosaicStatuses.SHOWN ? 'shown' : 'disabled';
}

/**
 * Compares with undefined instead of testing for truth, so 0 stays a time; 7 becomes 7000.
 */
const toMilliseconds = (seconds: number | undefined) => (seconds === undefined ? undefined : seconds * 1000);
