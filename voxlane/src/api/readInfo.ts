/*
 * Translates an INFO request into a list of events without triggering them. The content type picks
 * a reader, which takes the headers it needs and returns pairs of event name and payload; a type
 * that is missing or has no case here gives an empty list. No state is kept between requests. The
 * order within a list matters, as ApiManager triggers the events one after another.
 */
import type { IncomingRequest } from '@pelora/telvon';

import type { ApiEvents } from '../bus/apiEvents';
import type { EventName } from '../bus/eventSet';
import { readHeader } from './readHeader';
import { CONTENT_TYPE, HEADER } from './wire';

type Request = Pick<IncomingRequest, 'getHeader'>;

/** An event that is still to be triggered. */
export type ApiEvent = {
  /**
   * Builds one tuple per event name and joins them into a union, so that a name can't be paired
   * with another event's payload.
   */
  [Name in EventName<ApiEvents>]: [name: Name, payload?: ApiEvents[Name]];
}[EventName<ApiEvents>];

/** What an INFO of the server says, in the order in which it is to be told. */
export function readInfo(request: Request): ApiEvent[] {
  switch (readHeader(request, HEADER.CONTENT_TYPE)) {
    case CONTENT_TYPE.ENTER_ROOM:
      // The two parts are independent: channels are told even when the room is incomplete, and the
      // other way round.
      return [...readRoom(request), ...readChannels(request)];
    case CONTENT_TYPE.SHARE_STATE:
      return readShareState(request);
    case CONTENT_TYPE.MAIN_CAM:
      return readMainCam(request);
    case CONTENT_TYPE.MIC:
      return readMic(request);
    case CONTENT_TYPE.USE_LICENSE: {
      const license = readHeader(request, HEADER.USE_LICENSE);
      return license ? [['use-license', license]] : [];
    }
    case CONTENT_TYPE.PARTICIPANT_STATE:
      return readParticipantState(request);
    default:
      return [];
  }
}

function readRoom(request: Request): ApiEvent[] {
  const room = readHeader(request, HEADER.ENTER_ROOM);
  const participantName = readHeader(request, HEADER.PARTICIPANT_NAME);
  // Room and name are both required, whereas the token and the direct flag may stay undefined in
  // the payload.
  if (!room || !participantName) return [];
  const bearerToken = readHeader(request, HEADER.BEARER_TOKEN);
  const isDirectPeerToPeer = readHeader(request, HEADER.IS_DIRECT_PEER_TO_PEER);
  return [['enter-room', { room, participantName, bearerToken, isDirectPeerToPeer }]];
}

function readChannels(request: Request): ApiEvent[] {
  const inputChannels = readHeader(request, HEADER.INPUT_CHANNELS);
  const outputChannels = readHeader(request, HEADER.OUTPUT_CHANNELS);
  return inputChannels && outputChannels ? [['channels:all', { inputChannels, outputChannels }]] : [];
}

function readShareState(request: Request): ApiEvent[] {
  switch (readHeader(request, HEADER.SHARE_STATE)) {
    case 'YOUCANRECEIVECONTENT':
      return [['contented-stream:available', { codec: readHeader(request, HEADER.SHARE_CODEC) }]];
    case 'CONTENTEND':
      return [['contented-stream:not-available']];
    case 'YOUMUSTSTOPSENDCONTENT':
      return [['presentation:must-stop']];
    default:
      return [];
  }
}

function readMainCam(request: Request): ApiEvent[] {
  const mainCam = readHeader(request, HEADER.MAIN_CAM);
  const sync = readHeader(request, HEADER.MEDIA_SYNC);
  // A missing sync header counts as not forced here; only `hasSync` below tells it apart from '0'.
  const isSyncForced = sync === '1';
  if (mainCam === 'ADMINSTARTMAINCAM') return [['admin:start-main-cam', { isSyncForced }]];
  if (mainCam === 'ADMINSTOPMAINCAM') return [['admin:stop-main-cam', { isSyncForced }]];

  const hasSync = sync !== undefined && (mainCam === 'RESUMEMAINCAM' || mainCam === 'PAUSEMAINCAM');
  const resolutionMainCam = readHeader(request, HEADER.MAIN_CAM_RESOLUTION);
  // The sync event goes first. RESUMEMAINCAM with sync '0' gives admin:force-sync-media-state with
  // false, then main-cam-control; MAXMAINCAMRESOLUTION with '1' gives main-cam-control alone. That
  // last event is told even when `mainCam` is undefined.
  return [
    ...(hasSync ? [['admin:force-sync-media-state', { isSyncForced }] satisfies ApiEvent] : []),
    ['main-cam-control', { mainCam, resolutionMainCam }],
  ];
}

function readMic(request: Request): ApiEvent[] {
  const isSyncForced = readHeader(request, HEADER.MEDIA_SYNC) === '1';
  switch (readHeader(request, HEADER.MIC)) {
    case 'ADMINSTARTMIC':
      return [['admin:start-mic', { isSyncForced }]];
    case 'ADMINSTOPMIC':
      return [['admin:stop-mic', { isSyncForced }]];
    default:
      return [];
  }
}

function readParticipantState(request: Request): ApiEvent[] {
  const state = readHeader(request, HEADER.PARTICIPANT_STATE);
  if (state === 'PARTICIPANT') return [['participant:move-request-to-participants']];
  if (state !== 'SPECTATOR') return [];
  const audioId = readHeader(request, HEADER.AUDIO_ID);
  // Only a spectator by camera state may still send.
  const isAvailableSendingMedia = readHeader(request, HEADER.SPECTATOR_MODE) === '1';
  // Both outcomes tell a specific event and then the general one, whose `isSynthetic` says whether
  // an audio id was missing, so a listener needs just one of the two.
  if (!audioId) {
    return [
      ['participant:move-request-to-spectators-synthetic', { isAvailableSendingMedia }],
      ['participant:move-request-to-spectators', { isAvailableSendingMedia, isSynthetic: true }],
    ];
  }
  return [
    ['participant:move-request-to-spectators-with-audio-id', { isAvailableSendingMedia, audioId }],
    ['participant:move-request-to-spectators', { isAvailableSendingMedia, isSynthetic: false, audioId }],
  ];
}
