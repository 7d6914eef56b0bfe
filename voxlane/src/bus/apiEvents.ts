/*
 * Maps each event name to its payload and repeats the names as an array. The type is gone at run
 * time, whereas an `EventSet` needs the names as values and throws for one that its list lacks. So
 * a new event goes into both, and the count of all names in `eventSet.test.ts` changes with it. An
 * event typed `undefined` can be triggered with its name alone.
 */
import type { ContentCodec, MainCamCommand, UseLicense } from '../api/wire';
import { listNames } from './listNames';

type Channels = { inputChannels: string; outputChannels: string };
/**
 * For events that say no more than which conference they concern.
 */
type InConference = { conference: string };
type Webcast = { conference: string; type: string };
/**
 * Shared by the five `admin:` events, so a listener can read the flag in the same way for start,
 * stop and force-sync.
 */
type MediaSync = { isSyncForced: boolean };

/** What the server says of the conference and of this client's place in it. */
export type ApiEvents = {
  /** Names of rooms and participants come in lower case. */
  'enter-room': { room: string; participantName: string; bearerToken?: string; isDirectPeerToPeer?: boolean };
  'main-cam-control': { mainCam?: MainCamCommand; resolutionMainCam?: string };
  'use-license': UseLicense;
  'new-dtmf': { originator: string };
  'conference:participant-token-issued': { conference: string; participant: string; jwt: string };
  'contented-stream:available': { codec?: ContentCodec };
  'contented-stream:not-available': undefined;
  'presentation:must-stop': undefined;
  'channels:all': Channels;
  'channels:notify': Channels;
  'participant:added-to-list-moderators': InConference;
  'participant:removed-from-list-moderators': InConference;
  'participant:move-request-to-stream': InConference;
  /** Follows each of the next two. */
  'participant:move-request-to-spectators':
    | { isAvailableSendingMedia: boolean; isSynthetic: true; audioId?: undefined }
    | { isAvailableSendingMedia: boolean; isSynthetic: false; audioId: string };
  'participant:move-request-to-spectators-synthetic': { isAvailableSendingMedia: boolean };
  'participant:move-request-to-spectators-with-audio-id': { isAvailableSendingMedia: boolean; audioId: string };
  'participant:move-request-to-participants': undefined;
  'participation:accepting-word-request': InConference;
  'participation:cancelling-word-request': InConference;
  'webcast:started': Webcast;
  'webcast:stopped': Webcast;
  'account:changed': undefined;
  'account:deleted': undefined;
  'admin:start-main-cam': MediaSync;
  'admin:stop-main-cam': MediaSync;
  'admin:start-mic': MediaSync;
  'admin:stop-mic': MediaSync;
  'admin:force-sync-media-state': MediaSync;
  'failed-send-room-direct-p2p': { error: unknown };
};

/**
 * The names stay without a prefix here; `connectorEvents.ts` turns 'enter-room' into
 * 'api:enter-room'. A move to the spectators is told under a specific name and then under the
 * general one, so whoever listens to both hears of it twice. In the general payload `isSynthetic`
 * tells the forms apart: `audioId` is a string only when it is false.
 */
export const API_EVENT_NAMES = listNames<ApiEvents>()([
  'enter-room',
  'main-cam-control',
  'use-license',
  'new-dtmf',
  'conference:participant-token-issued',
  'contented-stream:available',
  'contented-stream:not-available',
  'presentation:must-stop',
  'channels:all',
  'channels:notify',
  'participant:added-to-list-moderators',
  'participant:removed-from-list-moderators',
  'participant:move-request-to-stream',
  'participant:move-request-to-spectators',
  'participant:move-request-to-spectators-synthetic',
  'participant:move-request-to-spectators-with-audio-id',
  'participant:move-request-to-participants',
  'participation:accepting-word-request',
  'participation:cancelling-word-request',
  'webcast:started',
  'webcast:stopped',
  'account:changed',
  'account:deleted',
  'admin:start-main-cam',
  'admin:stop-main-cam',
  'admin:start-mic',
  'admin:stop-mic',
  'admin:force-sync-media-state',
  'failed-send-room-direct-p2p',
]);
